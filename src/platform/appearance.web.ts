/** The page shows nothing before the app draws, so there is no splash screen to hold. */
export function keepSplash(): void {}

let seen = false

export function wasSeen(): boolean {
  return seen
}

export function hideSplash(): void {
  seen = true
}

export function setAppearance(scheme: 'light' | 'dark', background: string): void {
  document.documentElement.style.colorScheme = scheme // scroll bars and the browser's own controls
  document.body.style.backgroundColor = background
}

export function setStatusBar(_content: 'light' | 'dark'): void {}
