/*
 * Serves the web pages outside the app: legal texts, the landing page of a share link, and the
 * pictures that go with such a link. The pages carry just a title, in Hebrew or English by the
 * `lang` query.
 */
import { SHARE_PATH } from '../../src/services/records/activities.ts'
import { FileReply } from '../core/http.ts'
import { plainPng } from '../core/picture.ts'
import type { World } from '../world'

const PAGES = {
  '/legal/terms': { en: 'Terms of Service', he: 'תנאי השימוש' },
  '/legal/privacy': { en: 'Privacy Policy', he: 'מדיניות הפרטיות' },
  '/account-deletion': { en: 'Deleting an account', he: 'מחיקת חשבון' },
}

/**
 * The title goes into the markup as it is, without escaping, so callers have to pass fixed text. A
 * language other than 'he' gives an English, left-to-right page.
 */
function html(title: string, lang: string | undefined): FileReply {
  const direction = lang === 'he' ? 'lang="he" dir="rtl"' : 'lang="en" dir="ltr"'
  const page = `<!doctype html><html ${direction}><meta charset="utf-8"><title>${title}</title><h1>${title}</h1></html>`
  return new FileReply('text/html; charset=utf-8', page)
}

/** The pages that the app opens in the phone's browser, and what its share links lead to. */
export function webPages(world: World): void {
  for (const [path, titles] of Object.entries(PAGES)) {
    world.http.page(path, ({ query }) => html(titles[query.lang === 'he' ? 'he' : 'en'], query.lang))
  }
  world.http.page(`${SHARE_PATH}:code`, ({ query }) => html('Mevrando', query.lang))
  // The code in the link isn't looked up: each code gets the same plain picture in these sizes.
  for (const [name, width, height] of [
    ['card', 1200, 630],
    ['story', 1080, 1920],
  ] as const) {
    const picture = () => new FileReply('image/png', plainPng(width, height, [255, 35, 83]))
    world.http.outside(`GET ${SHARE_PATH}:code/${name}.png`, picture)
  }
}
