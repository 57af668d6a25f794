import { createMp3Encoder } from './mp3'

export type ToEncoder = { rate: number; kbps: number; sound: MessagePort } | 'pause' | 'resume' | 'end'
/** What was encoded since the last time, once a second, and the seconds recorded so far. */
export interface FromEncoder {
  data: Blob
  seconds: number
  last: boolean
}

let encoder: ReturnType<typeof createMp3Encoder>
let rate = 0
let samples = 0
let sent = 0
let paused = false
let encoded: Uint8Array<ArrayBuffer>[] = []

function send(last: boolean) {
  sent = samples
  postMessage({ data: new Blob(encoded), seconds: samples / rate, last } satisfies FromEncoder)
  encoded = []
}

onmessage = ({ data }: MessageEvent<ToEncoder>) => {
  if (data === 'end') {
    encoded.push(encoder.end())
    return send(true)
  }
  if (typeof data === 'string') return void (paused = data === 'pause')
  rate = data.rate
  encoder = createMp3Encoder(rate, data.kbps)
  data.sound.onmessage = ({ data: sound }: MessageEvent<Float32Array>) => {
    if (paused) return
    encoded.push(encoder.encode(sound))
    samples += sound.length
    if (samples - sent >= rate) send(false)
  }
}
