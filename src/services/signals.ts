import { regionName as nameOfRegion } from '../platform/locale'
import { createBus } from './bus'
import type { LegalAnswer, LegalStatus } from './records/account'
import { createStore } from './store'

function fieldsOf(body: unknown): Record<string, unknown> {
  return Object(body)
}

// Terms

/** The version of the terms that this build shows. */
export const TOS_VERSION = '1.5.0'
export const TOS_UPDATE_REQUIRED = 'TOS_UPDATE_REQUIRED'

export interface TermsAnswers {
  terms: boolean
  over18: boolean
}

export function canContinue(answers: TermsAnswers): boolean {
  return answers.terms && answers.over18
}

export function acceptBody(answers: TermsAnswers): LegalAnswer {
  return { terms_version: TOS_VERSION, terms_accepted: answers.terms, is_over_18: answers.over18 }
}

export function termsPromptNeeded(status: LegalStatus | null | undefined): boolean {
  return status?.accepted === false
}

/** Accepted once, changed since: the sheet says so instead of asking as if for the first time. */
export function isTermsUpdate(status: LegalStatus | null | undefined): boolean {
  return status?.reason === 'outdated'
}

export function upcomingToAnnounce(
  status: LegalStatus | null | undefined,
  announced: readonly string[],
): { version: string; effectiveAt: Date } | null {
  const upcoming = status?.upcoming
  if (!upcoming || announced.includes(upcoming.version)) return null
  const effectiveAt = new Date(upcoming.effective_at)
  return Number.isNaN(effectiveAt.getTime()) ? null : { version: upcoming.version, effectiveAt }
}

const termsRequired = createBus()
export const onTermsRequired = termsRequired.on
export const emitTermsRequired = termsRequired.emit

export function isTosUpdateRequired(status: number, body: unknown): boolean {
  const { code, error } = fieldsOf(body)
  return status === 403 && (code === TOS_UPDATE_REQUIRED || error === 'tos_update_required')
}

/** Outlives the sign-out that it goes with: the sign-in screen tells why consent is asked for again. */
const tosReauthNotice = createStore(false)
export const getTosReauthNotice = tosReauthNotice.get
export const subscribeTosReauthNotice = tosReauthNotice.subscribe
export const markTosReauthRequired = () => tosReauthNotice.set(true)
export const clearTosReauthNotice = () => tosReauthNotice.set(false)

// Region

export const REGION_NOT_SUPPORTED = 'REGION_NOT_SUPPORTED'

export interface RegionBlock {
  /** Two capital letters. */
  country: string | null
}

export function regionBlockFrom(status: number, body: unknown): RegionBlock | null {
  const { error, country } = fieldsOf(body)
  if (status !== 451 || error !== REGION_NOT_SUPPORTED) return null
  const known = typeof country === 'string' && /^[A-Z]{2}$/.test(country) && country !== 'XX'
  return { country: known ? country : null }
}

const regionBlocked = createBus<[block: RegionBlock]>()
export const onRegionBlocked = regionBlocked.on
export const emitRegionBlocked = regionBlocked.emit

export function regionName(code: string | null, language: string): string | null {
  if (!code) return null
  try {
    return nameOfRegion(code, language) ?? code
  } catch {
    return code
  }
}

// Update

export const APP_UPDATE_REQUIRED = 'app_update_required'

/** The oldest version that the server still serves, '' when it doesn't say; null: no update is asked for. */
export function updateRequiredFrom(status: number, body: unknown): string | null {
  const { error, min_supported: version } = fieldsOf(body)
  if (status !== 426 || error !== APP_UPDATE_REQUIRED) return null
  return typeof version === 'string' && version.length <= 32 ? version : ''
}

const updateRequired = createBus<[version: string]>()
export const onUpdateRequired = updateRequired.on
export const emitUpdateRequired = updateRequired.emit

/** Tells the app when a refusal shuts it as a whole: in this country, or in this version. */
export function emitIfShut(status: number, body: unknown): void {
  const region = regionBlockFrom(status, body)
  if (region) emitRegionBlocked(region)
  const version = updateRequiredFrom(status, body)
  if (version !== null) emitUpdateRequired(version)
}
