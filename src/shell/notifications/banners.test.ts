import { afterEach, beforeEach, expect, test } from 'vitest'
import { setActiveChatRoom } from '../../chat/unread/onScreen'
import {
  type AppBanner,
  ChatBannerLog,
  createBannerDedupe,
  presentAppBanner,
  presentChatBanner,
  subscribeInAppBanners,
} from './banners'

const SET_BACK = 5000

test('the same news is shown once in 30 s, however often it comes, unless the clock is set back', () => {
  let now = 0
  const dedupe = createBannerDedupe(() => now)
  const shownAt = [0, 20_000, 30_000, 40_000, 70_000, 70_001, SET_BACK].filter(at => {
    now = at
    return dedupe.shouldShow('friend:request')
  })
  expect(shownAt).toEqual([0, 40_000, 70_001, SET_BACK])
  expect(dedupe.shouldShow('friend:accepted')).toBe(true)
})

test('the chat log knows the last 200 messages', () => {
  const log = new ChatBannerLog()
  for (let n = 0; n < 200; n += 1) expect(log.decide('room', `m${n}`, null)).toBe('show')
  expect(log.decide('room', 'm0', null)).toBe('duplicate')
  expect(log.decide('room', 'm200', null)).toBe('show')
  expect(log.decide('room', 'm0', null)).toBe('show')
  expect(log.decide('room', 'm2', null)).toBe('duplicate')
})

const posted = () => globalThis.__platform.calls.filter(({ op }) => op === 'post').map(({ args }) => args[0])
const notice = (message_id: string | null, room_id = 'room') => ({
  room_id,
  message_id,
  sender_name: '',
  body: 'See you at eight',
})

let banners: AppBanner[]
let stop: () => void
beforeEach(() => {
  banners = []
  stop = subscribeInAppBanners(banner => banners.push(banner))
})
afterEach(() => {
  stop()
})

test('a message is announced once, and not while its chat is on screen', () => {
  const leave = setActiveChatRoom('room')
  presentChatBanner(notice('a'), 'Someone')
  leave()
  expect(banners).toEqual([])
  presentChatBanner(notice('a'), 'Someone')
  presentChatBanner(notice('a'), 'Someone')
  expect(banners).toEqual([{ id: 'a', roomId: 'room', title: 'Someone', body: 'See you at eight' }])
  presentChatBanner(notice(null), 'Someone')
  presentChatBanner(notice(null), 'Someone')
  expect(banners).toHaveLength(3)
})

test('a message of a muted chat is read aloud while its chat is on screen, and makes no banner elsewhere', () => {
  const said = () => globalThis.__platform.calls.filter(({ op }) => op === 'announce').length
  const before = said()
  const muted = { ...notice('muted'), silent: true }
  presentChatBanner(muted, 'Someone')
  expect(said()).toBe(before)
  const leave = setActiveChatRoom('room')
  presentChatBanner(muted, 'Someone')
  leave()
  expect(said()).toBe(before + 1)
  expect(banners).toEqual([])
})

test('with nobody to draw it, a message goes to the phone and other news is lost', () => {
  stop()
  presentAppBanner({ id: 'join-1', title: 'Join request', body: '', href: '/activities' })
  presentChatBanner(notice('b'), 'Someone')
  expect(banners).toEqual([])
  const data = { type: 'chat:message', room_id: 'room', message_id: 'b', local: true }
  expect(posted()).toEqual([{ title: 'Someone', body: 'See you at eight', channel: 'social', data }])
})
