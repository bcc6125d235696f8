import { beforeEach, describe, expect, test, vi } from 'vitest'
import { type CreateForm, createForm } from './createForm'

const NOW = new Date(2027, 2, 10, 12, 10) // a Wednesday
const FAR = { name: 'Far away', lat: 32, lng: 35.7 }

beforeEach(() => void vi.useFakeTimers({ now: NOW }))

describe('what comes into the form late', () => {
  const late = { activityType: 'community', kind: 'community', details: 'Old', groupSize: 4 } as const
  const fillAfter = (meanwhile: Partial<CreateForm>) => {
    const form = createForm(NOW)
    const before = form.get()
    form.change(meanwhile)
    form.fill(late, before)
    return form.get()
  }

  test('a template leaves alone what was chosen meanwhile', () => {
    expect(fillAfter({ groupSize: 3 })).toMatchObject({ ...late, groupSize: 3 })
  })

  test('what was chosen meanwhile stays when its user leaves', () => {
    const form = createForm(NOW)
    form.change({ details: 'Chess' })
    const before = form.get()
    const cover = { uri: 'reunion.jpg' } as CreateForm['cover']
    form.change({ cover })
    form.fill(late, before)
    form.leave(false)
    expect(form.get()).toMatchObject({ ...late, cover })
  })

  test('the photo of something else doesn’t come along', () => {
    const form = createForm(NOW)
    form.change({ details: 'Chess', cover: { uri: 'chess.jpg' } as CreateForm['cover'] })
    form.fill(late, form.get())
    expect(form.get()).toMatchObject({ ...late, cover: null })
  })

  test.each([{ activityType: 'beer' }, { details: 'At the bar' }])(
    'nothing of a template belongs to another idea: %o',
    idea => expect(fillAfter(idea)).toMatchObject({ activityType: null, details: '', groupSize: 2, ...idea }),
  )

  test('what is repeated while the last activity is still being published stays when that is done', () => {
    const form = createForm(NOW)
    form.change({ activityType: 'beer', details: 'At the bar', destination: FAR })
    const sent = form.get()
    form.fill({ ...late, again: { id: 'old', names: [], activityType: 'community' } }, sent)
    const cover = { uri: 'reunion.jpg' } as CreateForm['cover']
    form.change({ cover })
    form.clear(sent)
    expect(form.get()).toMatchObject({ ...late, cover })
    form.clear(form.get())
    expect(form.get()).toMatchObject({ activityType: null, details: '', destination: null, again: null })
  })
})

describe('what something else has come upon', () => {
  const chess = { activityType: null, details: 'Chess', groupSize: 4 }
  const forWish = (part: Partial<CreateForm> = {}) => {
    const form = createForm(NOW)
    form.change(chess)
    form.setAside()
    form.change({ activityType: 'beer', ...part })
    return form
  }

  test('comes back once that is published', () => {
    const form = forWish({ details: 'At the bar' })
    form.leave(false)
    expect(form.get()).toMatchObject({ activityType: 'beer', details: 'At the bar' })
    form.clear(form.get())
    expect(form.get()).toMatchObject(chess)
  })

  test('comes back when its user leaves without another word, unless that is being published', () => {
    const form = forWish()
    form.leave(true)
    expect(form.get()).toMatchObject({ activityType: 'beer', details: '' })
    form.leave(false)
    expect(form.get()).toMatchObject(chess)
  })

  test('is gone when that had been sent already', () => {
    const form = createForm(NOW)
    form.change(chess)
    const sent = form.get()
    form.setAside()
    form.change({ activityType: 'beer' })
    form.clear(sent)
    expect(form.all()).toMatchObject([{ activityType: 'beer' }])
  })

  test('comes back from what was to be done again, once its user leaves that as it came', () => {
    const again = { id: 'earlier', names: [], activityType: 'coffee' as const }
    const repeat = (form: ReturnType<typeof createForm>) =>
      form.fill({ activityType: 'coffee', details: 'Black', again }, form.get())
    const form = createForm(NOW)
    form.change(chess)
    repeat(form)
    form.leave(false)
    expect(form.all()).toMatchObject([chess])
    repeat(form)
    form.change({ details: 'With milk' })
    form.leave(false)
    expect(form.all()).toMatchObject([{ details: 'With milk' }, chess])
    form.setAside()
    form.change({ activityType: 'beer' })
    form.leave(false)
    expect(form.all()).toMatchObject([{ details: 'With milk' }, chess])
  })

  test('comes back so after a night, too', () => {
    const form = createForm(NOW)
    form.change(chess)
    form.countFrom(NOW)
    form.fill({ activityType: 'coffee', details: 'Black' }, form.get())
    form.countFrom(new Date(2027, 2, 11, 0, 5))
    form.leave(false)
    expect(form.all()).toMatchObject([chess])
  })
})

test.each([
  ['the day after tomorrow is tomorrow', { day: 2, weekMinutes: 600 }, 1, { day: 1, weekMinutes: 600 }],
  ['tomorrow at ten is today at ten', { day: 1, weekMinutes: 600 }, 1, { day: 0, todayMinutes: 600 }],
  [
    'a day that has passed gives way to today',
    { day: 0, todayMinutes: 1410 },
    1,
    { day: 0, todayMinutes: 30 },
  ],
  ['so it does after a weekend', { day: 1, weekMinutes: 600 }, 3, { day: 0, todayMinutes: 30 }],
  ['"Right now" stays', { day: 'now' }, 1, { day: 'now' }],
  ['further west it is yesterday', { day: 0, todayMinutes: 840 }, -1, { day: 1, weekMinutes: 840 }],
] as const)('over midnight: %s', (_, chosen, nights, expected) => {
  const form = createForm(NOW)
  form.change(chosen)
  form.countFrom(NOW)
  form.countFrom(new Date(2027, 2, 10 + nights, 0, 5))
  expect(form.get()).toMatchObject(expected)
})
