/*
 * Launches a browser that takes a generated WAV file for its microphone, lends it to the caller's
 * work and clears both away afterwards, even when the work fails. The pitch tells which second of
 * the scale was heard.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser } from 'playwright-core'
import { browserOptions } from './chromium'

const rate = 16_000

/** A second each of 500, 600 ... 1400 Hz. */
function scale() {
  // 44 bytes of header and 320,000 of sound: ten seconds of 16,000 samples, two bytes each.
  const sound = Buffer.alloc(44 + 10 * rate * 2)
  sound.write('RIFF')
  sound.writeUInt32LE(sound.length - 8, 4)
  sound.write('WAVEfmt ', 8)
  // Five 32-bit fields from byte 16 on. 0x10001 fills two 16-bit ones: PCM, one channel.
  for (const [at, value] of [16, 0x10001, rate, rate * 2, 0x100002].entries())
    sound.writeUInt32LE(value, 16 + at * 4)
  sound.write('data', 36)
  sound.writeUInt32LE(sound.length - 44, 40)
  for (let at = 0; at < 10 * rate; at++) {
    const tone = 500 + 100 * Math.floor(at / rate)
    sound.writeInt16LE(Math.round(12_000 * Math.sin((2 * Math.PI * tone * at) / rate)), 44 + at * 2)
  }
  return sound
}

/** A browser of its own, whose microphone hears the scale over and over. */
export async function withMicrophone(work: (browser: Browser) => Promise<void>) {
  const folder = await mkdtemp(join(tmpdir(), 'sound-'))
  const file = join(folder, 'scale.wav')
  await writeFile(file, scale())
  const { args = [], ...options } = browserOptions()
  const browser = await chromium.launch({
    ...options,
    args: [...args, `--use-file-for-fake-audio-capture=${file}`],
  })
  try {
    await work(browser)
  } finally {
    await browser.close()
    await rm(folder, { recursive: true })
  }
}
