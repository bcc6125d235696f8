export interface QrConnectModalProps {
  onClose(): void
}

/** The user's own code, and the camera for somebody else's. */
export function QrConnectModal(_: QrConnectModalProps) {
  return null
}
