import type { ReactNode } from 'react'

export function GpsLifecycleProvider({ children }: { userId: string | null; children: ReactNode }) {
  return <>{children}</>
}
