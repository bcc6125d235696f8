/** The browser's files: their addresses alone tell neither size nor content. */
const blobs = new Map<string, Blob>()

export function keepBlob(content: Blob): string {
  const uri = URL.createObjectURL(content)
  blobs.set(uri, content)
  return uri
}

export function blobAt(uri: string): Blob | undefined {
  return blobs.get(uri)
}

export function dropBlob(uri: string): void {
  if (blobs.delete(uri)) URL.revokeObjectURL(uri)
}

/** Nothing of the user's stays behind in the page. */
export function dropBlobs(): void {
  for (const uri of [...blobs.keys()]) dropBlob(uri)
}
