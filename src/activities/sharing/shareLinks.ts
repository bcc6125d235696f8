import { buildSettings } from '../../services/buildSettings'

export function messageWithLink(message: string, link: string): string {
  return `${message.trim()}\n${link}`
}

export function whatsappUrl(text: string): string {
  return `${buildSettings.whatsappUrl}/?text=${encodeURIComponent(text)}`
}

export function smsUrl(text: string): string {
  return `sms:?body=${encodeURIComponent(text)}`
}

export function facebookShareUrl(link: string): string {
  return `${buildSettings.facebookUrl}/sharer/sharer.php?u=${encodeURIComponent(link)}`
}

/** The picture that the server draws for a shared activity. */
export function shareImageUrl(link: string, kind: 'card' | 'story', language: string): string {
  const page = link.replace(/[?#].*$/s, '').replace(/\/+$/, '')
  return `${page}/${kind}.png?lang=${/^[a-z]{2,3}$/.test(language) ? language : 'en'}`
}
