import type { LocalFile } from './http'

/** React Native reads the file from disk while it sends it. */
export function appendFile(form: FormData, name: string, file: LocalFile): void {
  form.append(name, file as unknown as Blob)
}
