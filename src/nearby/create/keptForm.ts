import { localFileSize } from '../../chat/media/pickedMedia'
import { keepText, keptText } from '../../services/keptTexts'
import { parseJson } from '../../services/parseJson'
import { containsSecret } from '../../services/redact'
import { sessionGuard } from '../../services/sessionGuard'
import { dayKey } from '../days/dayLimits'
import { type CreateForm, createForm, type FormStore, isBegun } from './createForm'

const KEY = 'mevra.newActivity'

/** Null: they are as good as empty. */
function asText(all: readonly CreateForm[]): string | null {
  const forms = all.filter(form => !form.isAsItCame) // what is repeated is a press away
  if (!forms.some(form => form.activityType || isBegun(form))) return null
  return JSON.stringify({ day: dayKey(Date.now()), forms }, (name, value) => {
    if (name === 'friendWish') return null // whoever comes back later has something else in mind
    return name === 'details' && containsSecret(value) ? '' : value
  })
}

/** The system empties the cache when it needs the room. */
const withoutLostPhoto = (form: CreateForm): CreateForm => ({
  ...form,
  cover: form.cover && localFileSize(form.cover.uri) !== null ? form.cover : null,
})

/** The form as its user left it, also when the app has been closed since. */
export async function openForm(): Promise<FormStore> {
  const isMine = sessionGuard()
  const { day, forms } = Object(parseJson(await keptText(KEY)))
  const then = day ? new Date(`${day}T12:00`) : undefined // in another time zone it is the same day
  const form = createForm(then, Array.isArray(forms) ? forms.map(withoutLostPhoto) : [])
  form.countFrom(new Date())
  form.subscribe(() => {
    if (isMine()) keepText(KEY, asText(form.all()))
  })
  return form
}
