/** The browser records nothing after its time. */
export async function cutRecording(uri: string, _ms: number): Promise<string> {
  return uri
}
