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
