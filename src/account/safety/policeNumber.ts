const EUROPE =
  'AT BE BG HR CY CZ DK EE FI FR DE GR HU IE IT LV LT LU MT NL PL PT RO SK SI ES SE IS LI NO CH'.split(' ')

/** By country; texts, since some begin with a zero. */
export const POLICE_NUMBERS: Record<string, string> = {
  IL: '100',
  US: '911',
  CA: '911',
  MX: '911',
  AR: '911',
  JO: '911',
  GB: '999',
  AE: '999',
  BD: '999',
  AU: '000',
  NZ: '111',
  CN: '110',
  JP: '110',
  BR: '190',
  ZA: '10111',
  EG: '122',
  PK: '15',
  IN: '112',
  KR: '112',
  TR: '112',
  RU: '112',
  UA: '112',
  ...Object.fromEntries(EUROPE.map(country => [country, '112'])),
}

/** Most mobile networks put it through to the emergency services. */
export const DEFAULT_EMERGENCY_NUMBER = '112'

export function policeNumber(country: string | null | undefined): string {
  const code = country?.toUpperCase() ?? ''
  return Object.hasOwn(POLICE_NUMBERS, code) ? POLICE_NUMBERS[code] : DEFAULT_EMERGENCY_NUMBER
}
