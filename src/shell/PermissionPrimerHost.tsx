export function PermissionPrimerHost() {
  return null
}
