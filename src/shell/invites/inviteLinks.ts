import { SHARE_PATH } from '../../services/records/activities'

/** No letter or digit that is taken for another one when read aloud. */
export const INVITE_CODE_RE = /^[2-9A-HJKMNP-Z]{12}$/
const URL_MAX = 500
const REFERRER_MAX = 1000

const SHARE_LINK = new RegExp(
  String.raw`^(?:https?://[^/\s?#]+)?/?${SHARE_PATH.slice(1)}([a-z\d]{12})/?(?:[?#]\S*)?$`,
  'i',
)
const APP_LINK = /^(?:mevra:\/\/\/?|\/)?activity\/([a-z\d]{12})\/?(?:[?#]\S*)?$/i

function validCode(text: string | undefined): string | null {
  const code = text?.toUpperCase() ?? ''
  return INVITE_CODE_RE.test(code) ? code : null
}

export function inviteCodeFromUrl(url: string): string | null {
  if (url.length > URL_MAX) return null
  const text = url.trim()
  return validCode((SHARE_LINK.exec(text) ?? APP_LINK.exec(text))?.[1])
}

export function inviteCodeFromReferrer(referrer: string): string | null {
  if (referrer.length > REFERRER_MAX) return null
  const pairs = referrer.split('&').map(pair => pair.split('='))
  const value = pairs.find(([name]) => name === 'mevra_code')?.[1] ?? ''
  try {
    return validCode(decodeURIComponent(value))
  } catch {
    return null
  }
}
