import { act } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { initI18n } from '../i18n/i18n'
import { DictationButton } from './DictationButton'
import { SentForm } from './sentForm'

vi.mock('../platform/log')
vi.mock('../platform/fonts', () => ({ MaterialCommunityIcons: () => null }))
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const heard = vi.fn()
let page: HTMLElement
let root: Root

beforeAll(initI18n)
beforeEach(async () => {
  heard.mockClear()
  __platform.calls = []
  page = document.createElement('div')
  root = createRoot(page)
  await show(false)
})
afterEach(() => act(async () => root.unmount()))

const show = (isSent: boolean) =>
  act(async () =>
    root.render(
      <SentForm value={isSent}>
        <DictationButton onTranscript={heard} />
      </SentForm>,
    ),
  )
const press = () => page.querySelector<HTMLElement>('[role=button]')!.click()
const say = (words: string, final: boolean) =>
  act(async () => __platform.emit('speech', 'result', words, final))
const asked = () => __platform.calls.filter(call => call.facility === 'speech').map(call => call.op)

test('what was said is handed over once, also when it ends without a final result', async () => {
  await act(async () => press())
  await say('coffee at', false)
  await say('coffee at the port', true)
  expect(heard.mock.calls).toEqual([['coffee at the port']])

  await act(async () => press())
  await say('and a walk', false)
  await act(async () => press())
  expect(heard.mock.calls.slice(1)).toEqual([['and a walk']])

  await act(async () => press())
  await say('then home', false)
  await say('', true) // some phones deliver the end like this
  expect(heard.mock.calls.slice(2)).toEqual([['then home']])
})

test('leaving the screen turns the microphone off', async () => {
  await act(async () => press())
  await act(async () => root.unmount())
  expect(asked()).toEqual(['start', 'abort'])
})

test('once its form is sent, nothing is written into it any more', async () => {
  await act(async () => press())
  await say('coffee at', false)
  await show(true)
  await say('coffee at the port', true)
  expect([heard.mock.calls, asked()]).toEqual([[], ['start', 'abort']])
})

test('behind the app nobody is listened to', async () => {
  await act(async () => press())
  await say('coffee at', false)
  await act(async () => __platform.set('appState', { state: 'background' }))
  expect(asked()).toEqual(['start', 'stop'])
  expect(heard.mock.calls).toEqual([['coffee at']])
  await act(async () => __platform.set('appState', { state: 'active' }))
})

test('leaving the screen before the permission is there never turns the microphone on', async () => {
  await act(async () => {
    press()
    root.unmount()
  })
  expect(asked()).toEqual([])
})
