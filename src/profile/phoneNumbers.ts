import { preferredLocales, timeZone } from '../platform/locale'

/** Dialling codes are digits, without a plus. */
export const DEFAULT_COUNTRY_CODE = '972'
const HOME_TIME_ZONE = 'Asia/Jerusalem'

/** By region. */
const DIAL_CODES: Record<string, string> = {
  IL: '972',
  PS: '970',
  JO: '962',
  EG: '20',
  LB: '961',
  CY: '357',
  TR: '90',
  AE: '971',
  SA: '966',
  BH: '973',
  QA: '974',
  KW: '965',
  OM: '968',
  MA: '212',
  TN: '216',
  DZ: '213',
  GE: '995',
  AM: '374',
  AZ: '994',
  GB: '44',
  IE: '353',
  FR: '33',
  DE: '49',
  AT: '43',
  CH: '41',
  LI: '423',
  BE: '32',
  NL: '31',
  LU: '352',
  IT: '39',
  SM: '378',
  VA: '39',
  MT: '356',
  ES: '34',
  AD: '376',
  PT: '351',
  MC: '377',
  DK: '45',
  SE: '46',
  NO: '47',
  FI: '358',
  IS: '354',
  EE: '372',
  LV: '371',
  LT: '370',
  PL: '48',
  CZ: '420',
  SK: '421',
  HU: '36',
  SI: '386',
  HR: '385',
  BA: '387',
  RS: '381',
  ME: '382',
  MK: '389',
  AL: '355',
  XK: '383',
  GR: '30',
  BG: '359',
  RO: '40',
  MD: '373',
  UA: '380',
  BY: '375',
  RU: '7',
  US: '1',
  CA: '1',
  MX: '52',
  BR: '55',
  AR: '54',
  CL: '56',
  CO: '57',
  PE: '51',
  VE: '58',
  UY: '598',
  PY: '595',
  BO: '591',
  EC: '593',
  PA: '507',
  CR: '506',
  GT: '502',
  DO: '1',
  PR: '1',
  CN: '86',
  HK: '852',
  TW: '886',
  JP: '81',
  KR: '82',
  IN: '91',
  PK: '92',
  BD: '880',
  LK: '94',
  NP: '977',
  TH: '66',
  VN: '84',
  MY: '60',
  SG: '65',
  ID: '62',
  PH: '63',
  AU: '61',
  NZ: '64',
  KZ: '7',
  UZ: '998',
  ZA: '27',
  NG: '234',
  KE: '254',
  ET: '251',
  GH: '233',
  UG: '256',
  TZ: '255',
  RW: '250',
}

export function dialCodeFor(region: string | null | undefined): string {
  return DIAL_CODES[region?.trim().toUpperCase() ?? ''] ?? DEFAULT_COUNTRY_CODE
}

/**
 * The code to put before a number without one. The region comes with the language that the user reads, not with
 * the country: many phones here are set to US English, and would turn 052 into an American number.
 */
export function deviceDialCode(): string {
  return timeZone() === HOME_TIME_ZONE ? DEFAULT_COUNTRY_CODE : dialCodeFor(preferredLocales()[0]?.region)
}

/** A number as people write it, in the form `+972501234567`; null: it can't be one. */
export function toE164(text: string, dialCode = DEFAULT_COUNTRY_CODE): string | null {
  const written = text.replace(/[^\d+]/g, '').replace(/^00/, '+')
  let number = ''
  if (written.startsWith('+')) number = `+${written.replaceAll('+', '')}`
  else if (written.startsWith('0')) number = `+${dialCode}${written.slice(1)}`
  else if (written.startsWith(dialCode) && written.length >= dialCode.length + 8) number = `+${written}`
  return /^\+[1-9]\d{7,14}$/.test(number) ? number : null
}

/** Each number once. */
export function normalizeAll(texts: readonly string[], dialCode = DEFAULT_COUNTRY_CODE): string[] {
  const numbers = texts.map(text => toE164(text, dialCode)).filter(number => number !== null)
  return [...new Set(numbers)]
}
