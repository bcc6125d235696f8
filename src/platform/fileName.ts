/** A name from outside must not lead out of the cache directory. */
export function checkedName(name: string): string {
  if (!/^[\w.-]+$/.test(name) || /^\.+$/.test(name)) throw new Error('not a plain file name')
  return name
}
