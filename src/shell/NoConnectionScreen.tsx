export function NoConnectionScreen() {
  return null
}
