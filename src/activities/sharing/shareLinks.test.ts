import { expect, test } from 'vitest'
import { facebookShareUrl, messageWithLink, shareImageUrl, smsUrl, whatsappUrl } from './shareLinks'

const LINK = 'https://app.example/a/ABCDEFGHJKMN'

test('a message keeps its lines, signs and link on the way to another app', () => {
  const message = messageWithLink(' Coffee & cake?\n2 spots left ', LINK)
  const encoded = 'Coffee%20%26%20cake%3F%0A2%20spots%20left%0Ahttps%3A%2F%2Fapp.example%2Fa%2FABCDEFGHJKMN'
  expect(whatsappUrl(message)).toBe(`https://wa.me/?text=${encoded}`)
  expect(smsUrl(message)).toBe(`sms:?body=${encoded}`)
  expect(facebookShareUrl(`${LINK}?a=1&b=2`)).toMatch(/sharer\.php\?u=https%3A.*%3Fa%3D1%26b%3D2$/)
})

test.each([
  ['a plain link', LINK, 'he', 'he'],
  ['a query and a stroke at the end', `${LINK}//?from=chat#top`, 'fil', 'fil'],
  ['a language with a region', LINK, 'pt-BR', 'en'],
])('shareImageUrl: %s', (_, link, language, asked) => {
  expect(shareImageUrl(link, 'card', language)).toBe(`${LINK}/card.png?lang=${asked}`)
})
