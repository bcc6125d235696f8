import { expect, test } from './test.ts'

test('a voice message goes out in small, and of the recording nothing is left', async ({
  startAs,
  server,
}) => {
  const made: string[] = []
  const compressToM4a = async (uri: string, bitRate: number) => {
    expect([uri, bitRate]).toEqual([recording, 32_000])
    made.push(phone.system.create('.', '.m4a'))
    return made[0]
  }
  const phone = await startAs('guest', {
    openedBy: `mevra:///chat/${server.ids.coffee}`,
    modules: { MevraAudioCompress: { compressToM4a } },
  })
  const recording = phone.system.create('.', '.wav')
  const tell = (event: string, payload: object = {}) => phone.tell('ExpoSpeechRecognition', event, payload)
  const now = () => phone.inside('Date.now()')

  await phone.press('Record a voice message')
  await expect.poll(() => phone.asked('ExpoSpeechRecognition').map(([call]) => call)).toContain('start')
  tell('audiostart', { uri: recording, timestamp: now() })
  tell('result', { results: [{ transcript: 'on my way', confidence: 0, segments: [] }], isFinal: false })
  await phone.pass(2000)
  await phone.see('Recording…')
  await phone.press('Send voice message')
  tell('result', { results: [{ transcript: '', confidence: 0, segments: [] }], isFinal: true })
  await phone.pass(1500) // the microphone is still open
  for (const uri of [recording, null]) {
    tell('audioend', { uri, timestamp: now() })
    tell('end')
  }
  await phone.see('Play voice message, 0:02')
  const sent = async () => (await server.calls('?path=/chats/*/voice')).map(({ body }) => body)
  await expect.poll(sent).toMatchObject([{ transcript: 'on my way', audio: { name: 'voice.m4a' } }])
  await expect.poll(() => phone.system.cached()).toEqual([expect.stringMatching(/^mevra-voice-\d+\.m4a$/)])

  await phone.press('Play voice message, 0:02')
  await expect.poll(() => phone.asked('ExpoAudio').map(([call]) => call)).toContain('play')
  phone.platform('files').loadFileSystem().sweepMedia(0)
  expect(phone.system.cached()).toEqual([])
})
