import { useEffect, useImperativeHandle, useRef } from 'react'
import { View as Box } from 'react-native'
import { keepBlob } from './blobs'
import type { Camera, CameraProps } from './camera'
import { askGrant, grantOf, lacks, onEmit } from './hook'
import { once } from './once'

const stopAll = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop()
}

const PART_MS = 100

/** `begins` is called with the first picture. */
async function film(recording: MediaRecorder, maxSeconds: number, begins: () => void): Promise<Blob> {
  const parts: Blob[] = []
  recording.ondataavailable = ({ data }) => {
    parts.push(data)
    if (data.size > 0) begins()
  }
  const ended = new Promise(resolve => {
    recording.onstop = resolve
  })
  recording.start(PART_MS)
  const full = setTimeout(() => recording.stop(), maxSeconds * 1000)
  await ended
  clearTimeout(full)
  return new Blob(parts, { type: recording.mimeType })
}

/** The browser's own camera. It reads no codes: a test says what is in view. */
function View({ ref, facing, mode, mirror, mute, onReady, onQrText, style }: CameraProps) {
  const video = useRef<HTMLVideoElement>(null)
  const recorder = useRef<MediaRecorder>(null)
  const begun = useRef<Promise<void>>(null)
  const now = useRef({ onReady, onQrText })
  useEffect(() => {
    now.current = { onReady, onQrText }
  })
  const isMirrored = mirror && facing === 'front'

  useEffect(() => onEmit('camera', 'qr', (text: string) => now.current.onQrText?.(text)), [])

  const opened = useRef<Promise<MediaStream | null>>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the phone, too, starts its camera anew for each mode
  useEffect(() => {
    let isOver = false
    const facingMode = facing === 'front' ? 'user' : 'environment'
    const opening = navigator.mediaDevices
      .getUserMedia({ video: { facingMode, width: { ideal: 1280 }, height: { ideal: 720 } } })
      .catch(() => null) // without a camera the picture stays dark, as when another app holds it
    opened.current = opening
    void opening.then(async stream => {
      const element = video.current
      if (!stream || isOver || !element) return
      element.srcObject = stream
      await element.play().catch(() => undefined)
      if (!isOver) now.current.onReady?.()
    })
    return () => {
      isOver = true
      if (recorder.current?.state === 'recording') recorder.current.stop()
      void opening.then(stream => stream && stopAll(stream))
    }
  }, [facing, mode])

  useImperativeHandle(
    ref,
    () => ({
      async takePicture() {
        const element = video.current
        if (!element) throw new Error('the camera has gone')
        const canvas = document.createElement('canvas')
        canvas.width = element.videoWidth
        canvas.height = element.videoHeight
        const drawing = canvas.getContext('2d')!
        if (isMirrored) drawing.setTransform(-1, 0, 0, 1, canvas.width, 0)
        drawing.drawImage(element, 0, 0)
        const jpeg = await new Promise<Blob | null>(done => canvas.toBlob(done, 'image/jpeg', 1))
        if (!jpeg) throw new Error('the picture could not be written')
        return { uri: keepBlob(jpeg), width: canvas.width, height: canvas.height }
      },
      async record({ maxSeconds }) {
        let begins = () => {}
        begun.current = new Promise(resolve => {
          begins = resolve
        })
        const picture = await opened.current
        const sound = mute
          ? null
          : await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => null)
        try {
          if (!picture) return null
          const tracks = [...picture.getTracks(), ...(sound?.getTracks() ?? [])]
          recorder.current = new MediaRecorder(new MediaStream(tracks))
          return { uri: keepBlob(await film(recorder.current, maxSeconds, begins)) }
        } finally {
          if (sound) stopAll(sound)
        }
      },
      stopRecording() {
        // a busy computer needs seconds for the first picture, and a film without one can't be played
        void begun.current?.then(() => {
          if (recorder.current?.state === 'recording') recorder.current.stop()
        })
      },
    }),
    [isMirrored, mute],
  )

  return (
    <Box style={[style, { overflow: 'hidden' }]}>
      <video
        ref={video}
        muted
        playsInline
        style={{
          height: '100%',
          objectFit: 'cover',
          transform: isMirrored ? 'scaleX(-1)' : undefined,
          width: '100%',
        }}
      />
    </Box>
  )
}

/** Many a computer has none, and a page that came over an unsafe line may not use it. */
let isThere = navigator.mediaDevices !== undefined
void navigator.mediaDevices?.enumerateDevices().then(devices => {
  isThere = devices.some(({ kind }) => kind === 'videoinput')
})

export const loadCamera = once<Camera>(() => {
  if (lacks('camera') || !isThere) return null
  return {
    View,
    permission: async kind => grantOf('camera', kind),
    requestPermission: async kind => askGrant('camera', kind),
  }
})
