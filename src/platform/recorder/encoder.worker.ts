import { createMp3Encoder } from './mp3'

/** Starts a recording. `control` takes its commands and returns what was encoded. */
export interface EncoderStart {
  rate: number
  kbps: number
  sound: MessagePort
  control: MessagePort
}
export type ToEncoder = 'pause' | 'resume' | 'end'
/** What was encoded since the last time, once a second, and the seconds recorded so far. */
export interface FromEncoder {
  data: Blob
  seconds: number
  last: boolean
}

/** Recordings may overlap: the next one can begin before this one's end is written. */
onmessage = ({ data: { rate, kbps, sound, control } }: MessageEvent<EncoderStart>) => {
  const encoder = createMp3Encoder(rate, kbps)
  let samples = 0
  let sent = 0
  let paused = false
  let isOver = false
  let encoded: Uint8Array<ArrayBuffer>[] = []

  function send(last: boolean) {
    sent = samples
    control.postMessage({ data: new Blob(encoded), seconds: samples / rate, last } satisfies FromEncoder)
    encoded = []
  }

  function end() {
    if (isOver) return
    isOver = true
    encoded.push(encoder.end())
    send(true)
    sound.close()
  }

  sound.onmessage = ({ data: piece }: MessageEvent<Float32Array | 'end'>) => {
    if (piece === 'end') return end()
    if (paused || isOver) return
    encoded.push(encoder.encode(piece))
    samples += piece.length
    if (samples - sent >= rate) send(false)
  }
  control.onmessage = ({ data: command }: MessageEvent<ToEncoder>) => {
    if (command === 'end') end()
    else paused = command === 'pause'
  }
}

postMessage('loaded')
