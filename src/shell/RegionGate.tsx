import type { ReactNode } from 'react'

export function RegionGate({ children }: { children: ReactNode }) {
  return <>{children}</>
}
