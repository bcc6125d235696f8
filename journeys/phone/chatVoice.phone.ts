import { wavOf } from './ownModules.ts'
import type { Phone } from './phone.ts'
import { expect, test } from './test.ts'

const tell = (phone: Phone, event: string, payload: object = {}) =>
  phone.tell('ExpoSpeechRecognition', event, payload)
const now = (phone: Phone) => phone.inside('Date.now()')
const words = (transcript: string, isFinal: boolean) => ({
  results: [{ transcript, confidence: 0, segments: [] }],
  isFinal,
})

/** Two seconds, while the microphone goes on recording into that file. */
async function record(phone: Phone, recording: string): Promise<void> {
  await phone.press('Record a voice message')
  await expect.poll(() => phone.asked('ExpoSpeechRecognition').map(([call]) => call)).toContain('start')
  tell(phone, 'audiostart', { uri: recording, timestamp: now(phone) })
  tell(phone, 'result', words('on my way', false))
  await phone.pass(2000)
  await phone.see('Recording…')
  await phone.press('Send voice message')
  tell(phone, 'result', words('', true))
  await phone.pass(1500)
  for (const uri of [recording, null]) {
    tell(phone, 'audioend', { uri, timestamp: now(phone) })
    tell(phone, 'end')
  }
}

test('a voice message goes out in small, and of the recording nothing is left', async ({
  startAs,
  server,
}) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  await record(phone, phone.system.create('.', '.wav', wavOf(3500)))
  await phone.see('Play voice message, 0:02')
  const sent = async () => (await server.calls('?path=/chats/*/voice')).map(({ body }) => body)
  await expect.poll(sent).toMatchObject([{ transcript: 'on my way', audio: { name: 'voice.m4a' } }])
  const [{ duration_ms, audio }] = (await sent()) as [{ duration_ms: string; audio: { size: number } }]
  expect(audio.size / Number(duration_ms)).toBeCloseTo(4) // 32,000 bits a second, and what was said later is cut off
  await expect.poll(() => phone.system.cached()).toEqual([expect.stringMatching(/^mevra-voice-\d+\.m4a$/)])

  await phone.press('Play voice message, 0:02')
  await expect.poll(() => phone.asked('ExpoAudio').map(([call]) => call)).toContain('play')
  phone.platform('files').loadFileSystem().sweepMedia(0)
  expect(phone.system.cached()).toEqual([])
})

test('a recording that the phone can not compress is not sent, and says so', async ({ startAs, server }) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  await record(phone, phone.system.create('.', '.wav'))
  await phone.see("Couldn't play or record the voice message")
  expect(phone.log.join('\n')).toContain('it is no WAV file')
  expect(await server.calls('?path=/chats/*/voice')).toEqual([])
  expect(phone.system.cached()).toEqual([])
  await phone.see('Record a voice message')
})

test('what another app silences shows so and goes on with one press; behind the app it ends', async ({
  startAs,
  server,
}) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  await record(phone, phone.system.create('.', '.wav', wavOf(3500)))
  const answers = async () => (await server.calls('?path=/chats/*/voice')).map(({ status }) => status)
  await expect.poll(answers).toEqual([200])
  await phone.pass(0) // once it has arrived it is a new row, with a player of its own
  phone.inside(`{
    const { prototype } = expo.modules.ExpoAudio.AudioPlayer
    const { play } = prototype
    prototype.play = function () { globalThis.player = this; play.call(this) }
  }`)
  const report = (playing: boolean) =>
    phone
      .inside('status => player.emit("playbackStatusUpdate", status)')
      .call(null, phone.into({ currentTime: 1, didJustFinish: false, isBuffering: false, playing }))
  const asked = () =>
    phone.asked('ExpoAudio').flatMap(([call]) => (call === 'setAudioModeAsync' ? [] : [call]))

  await phone.press('Play voice message, 0:02')
  await expect.poll(asked).toEqual(['play'])
  report(true)
  await phone.see('Pause')
  report(false)
  await phone.press('Play voice message, 0:02')
  await expect.poll(asked).toEqual(['play', 'pause', 'play'])
  report(true)
  await phone.see('Pause')

  report(false) // Android does so first, and goes on at the return unless it was told to pause
  phone.goTo('background')
  phone.goTo('active')
  await phone.see('Play voice message, 0:02')
  expect(asked()).toEqual(['play', 'pause', 'play', 'pause'])
})
