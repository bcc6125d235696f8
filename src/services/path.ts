/** Tags a path of the server: what is filled in can't add a segment or a query of its own. */
export function path(parts: TemplateStringsArray, ...values: string[]): string {
  return String.raw({ raw: parts }, ...values.map(encodeURIComponent))
}
