/*
 * Encodes mono sound to MP3 piece by piece; `end` comes last and returns what the encoder still
 * holds.
 */
import { Mp3Encoder } from '@breezystack/lamejs'
import { kbpsFor } from './rates'

/**
 * Clamped, as louder values would wrap around in 16 bits: 1 becomes 32767, -1 becomes -32768.
 */
const toPcm = (sound: Float32Array) =>
  Int16Array.from(sound, value => Math.max(-1, Math.min(1, value)) * (value < 0 ? 0x8000 : 0x7fff))

/** One channel of sound to MP3, piece by piece. */
export function createMp3Encoder(rate: number, kbps = kbpsFor(rate)) {
  const encoder = new Mp3Encoder(1, rate, kbps)
  return {
    encode: (sound: Float32Array) => new Uint8Array(encoder.encodeBuffer(toPcm(sound))),
    end: () => new Uint8Array(encoder.flush()),
  }
}
