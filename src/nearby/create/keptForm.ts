import { localFileSize } from '../../chat/media/pickedMedia'
import { keepText, keptText } from '../../services/keptTexts'
import { parseJson } from '../../services/parseJson'
import { containsSecret } from '../../services/redact'
import { sessionGuard } from '../../services/sessionGuard'
import { dayKey } from '../days/dayLimits'
import { type CreateForm, createForm, type FormStore, isBegun } from './createForm'

const KEY = 'mevra.newActivity'

/** Null: it is as good as empty. */
function asText(form: CreateForm): string | null {
  if (!form.activityType && !isBegun(form) && !form.before) return null
  return JSON.stringify({ day: dayKey(Date.now()), form }, (name, value) => {
    if (name === 'friendWish') return null // whoever comes back later has something else in mind
    return name === 'details' && containsSecret(value) ? '' : value
  })
}

/** The system empties the cache when it needs the room. */
const withoutLostPhotos = (form: CreateForm): CreateForm => ({
  ...form,
  cover: form.cover && localFileSize(form.cover.uri) !== null ? form.cover : null,
  before: form.before && withoutLostPhotos(form.before),
})

/** The form as its user left it, also when the app has been closed since. */
export async function openForm(): Promise<FormStore> {
  const isMine = sessionGuard()
  const kept = Object(parseJson((await keptText(KEY)) ?? ''))
  const form = createForm(kept.day && new Date(`${kept.day}T12:00`)) // in another time zone it is the same day
  if (kept.form) form.change(withoutLostPhotos(kept.form))
  form.countFrom(new Date())
  form.subscribe(() => {
    if (isMine()) keepText(KEY, asText(form.get()))
  })
  return form
}
