import { lacks, record, settingsOf } from './hook'
import { once } from './once'
import type { FileSharing } from './share'

export async function shareText(message: string, title: string): Promise<void> {
  share('text', message, title)
}

export const loadSharing = once<FileSharing>(() =>
  lacks('sharing')
    ? null
    : { isAvailable: async () => true, share: async (uri, type, title) => share('file', uri, type, title) },
)

function share(op: 'text' | 'file', ...args: unknown[]): void {
  record('share', op, ...args)
  if (settingsOf('share').fails) throw new Error('sharing failed')
}
