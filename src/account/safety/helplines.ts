import { buildSettings } from '../../services/buildSettings'

/** As they are shown. */
export const CRISIS_LINES: Record<string, string> = {
  US: '988',
  CA: '988',
  GB: '116 123',
  IE: '116 123',
  AU: '13 11 14',
  NZ: '1737',
  FR: '3114',
  DE: '0800 111 0 111',
  AT: '142',
  CH: '143',
  BE: '1813',
  NL: '0800 0113',
  ES: '024',
}

/** One row of the support sheet; its texts are `support.<kind>.title` and `.body`. */
export interface Helpline {
  kind: 'eran' | 'sahar' | 'crisis' | 'findahelpline'
  href: string
  /** As it is shown, for a crisis line. */
  number?: string
}

export function helplinesFor(country: string | null | undefined): Helpline[] {
  const code = country?.toUpperCase()
  if (code === undefined || code === 'IL') {
    return [
      { kind: 'eran', href: 'tel:1201' },
      { kind: 'sahar', href: buildSettings.supportChatUrl },
    ]
  }
  const number = Object.hasOwn(CRISIS_LINES, code) ? CRISIS_LINES[code] : undefined
  if (number) return [{ kind: 'crisis', href: `tel:${number.replace(/\s/g, '')}`, number }]
  return [{ kind: 'findahelpline', href: buildSettings.helplineDirectoryUrl }]
}
