import { useEffect, useState } from 'react'

/** True for so long after the first drawing, and after each other `look`: Google's map takes pictures of its markers. */
export function useFirstLook(ms: number, look = ''): boolean {
  const [seen, setSeen] = useState<string | null>(null)
  useEffect(() => {
    const timer = setTimeout(() => setSeen(look), ms)
    return () => clearTimeout(timer)
  }, [ms, look])
  return seen !== look
}
