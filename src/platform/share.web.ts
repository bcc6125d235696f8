import { ask } from './alert'
import { lacks, record, settingsOf } from './hook'
import { once } from './once'
import type { FileSharing } from './share'

/** Shows what a phone would hand to another app. */
export async function shareText(message: string, title: string): Promise<void> {
  share('text', message, title)
  await ask(title, message, [{ id: 'ok', text: 'OK' }], true)
}

export const loadSharing = once<FileSharing>(() =>
  lacks('sharing')
    ? null
    : {
        isAvailable: async () => true,
        async share(uri, type, title) {
          share('file', uri, type, title)
          const link = document.createElement('a')
          link.href = uri
          link.download = title ?? type.replace('/', '.') // WebKit saves nothing that has no name
          link.click()
        },
      },
)

function share(op: 'text' | 'file', ...args: unknown[]): void {
  record('share', op, ...args)
  if (settingsOf('share').fails) throw new Error('sharing failed')
}
