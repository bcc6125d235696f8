export function LiveActivityModal(_: { myUserId: string }) {
  return null
}
