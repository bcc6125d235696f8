/** What an address field keeps. `dropped`: something other than blanks, which come with many a pasted address. */
export function filterEmailInput(text: string): { value: string; dropped: boolean } {
  const value = text.replace(/[^a-z\d`.!#$%&'*+/=?^_{|}~@-]/gi, '')
  return { value, dropped: value !== text.replace(/\s/g, '') }
}

export function emailAddress(text: string): string {
  return text.trim().toLowerCase()
}

export function isEmailAddress(address: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(address)
}
