export interface NearbyConnectModalProps {
  onClose(): void
}

/** People nearby who look for each other. */
export function NearbyConnectModal(_: NearbyConnectModalProps) {
  return null
}
