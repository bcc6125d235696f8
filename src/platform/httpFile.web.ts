import { blobAt } from './blobs'
import type { LocalFile } from './http'

export function appendFile(form: FormData, name: string, { uri, name: fileName, type }: LocalFile): void {
  const content = blobAt(uri)
  if (!content) throw new Error('there is no such file')
  form.append(name, new File([content], fileName, { type: type ?? content.type }))
}
