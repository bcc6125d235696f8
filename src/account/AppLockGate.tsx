import type { ReactNode } from 'react'

export function AppLockGate({ children }: { children: ReactNode }) {
  return <>{children}</>
}
