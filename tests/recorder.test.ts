/*
 * Drives the recorder, the MP3 conversion and the upload inside a browser page, through the
 * `window.sound` object found at /dev/sound/index. `start` begins a take and settles on the
 * recorder's first report, `recorded` watches the take's file grow, and the tests then stop the
 * take and judge what comes out. Sound is decoded and measured within the page, so that just
 * numbers, strings and plain objects travel back to the test. A listener for the stop has to be
 * registered before the stop is requested, or its result could be missed.
 */
import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { withMicrophone } from './microphone'
import { appUrl, fillStorage, openPhone } from './phone'

const page = '/dev/sound/index'
/**
 * Both handlers are set before the recorder starts, so an early report is not lost. An error
 * rejects the promise with its `errMsg`, which the encoder test reads.
 */
const start = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((resolve, reject) => {
        const { recorder } = window.sound
        recorder.onStart(resolve)
        recorder.onError(({ errMsg }) => reject(new Error(errMsg)))
        void recorder.start({ feature: 'panke', sampleRate: 16_000 })
      }),
  )

/** Waits until that much of the recording is in its file, a second in 32 kbit. */
const recorded = (page: Page, seconds: number) =>
  expect
    .poll(() => page.evaluate(async () => (await window.sound.filesIn('_doc/recordings'))[0]?.size ?? 0), {
      timeout: 30_000,
    })
    .toBeGreaterThanOrEqual(seconds * 4000)

describe('the microphone', () => {
  it('is recorded without a gap', async () => {
    await withMicrophone(async browser => {
      const page = await browser.newPage()
      await page.goto(appUrl('/#/dev/sound/index'))
      await page.waitForFunction(() => window.sound)
      await start(page)
      // Six and a half seconds are 26,000 bytes in the file, which leaves a margin over the six
      // seconds demanded below.
      await recorded(page, 6.5)
      const { tones, duration } = await page.evaluate(async () => {
        const { recorder, readFile } = window.sound
        const result = new Promise<{ tempFilePath: string | Blob; duration: number }>(recorder.onStop)
        recorder.stop()
        const { tempFilePath, duration } = await result
        const mp3 = await (await readFile(tempFilePath as string)).arrayBuffer()
        // Decoding resamples to the rate of the context, so 4000 samples are a quarter of a second
        // whatever rate the MP3 has. The context itself renders nothing, hence its length of one
        // sample.
        const sound = (await new OfflineAudioContext(1, 1, 16_000).decodeAudioData(mp3)).getChannelData(0)
        // Each rise through zero is one wave.
        const tones = Array.from({ length: Math.floor(sound.length / 4000) }, (_, part) => {
          const piece = sound.subarray(part * 4000, part * 4000 + 4000)
          // The first sample has no predecessor in its piece and is skipped, as `at` is 0 there.
          const waves = piece.filter((value, at) => at && piece[at - 1] < 0 && value >= 0).length
          // Four pieces make a second: 176 waves are 704 Hz, which is rounded to 700.
          return Math.round((waves * 4) / 100) * 100
        })
        return { tones, duration }
      })
      expect(duration).toBeGreaterThanOrEqual(6)
      // The first quarter of a second may begin before the sound does.
      const steps = tones.slice(1).filter((tone, at, all) => tone !== all[at - 1])
      // Equal neighbours were reduced to one, so 700, 700, 800, 800 counts as two steps.
      expect(steps.length).toBeGreaterThanOrEqual(6)
      const begin = steps[0]
      // The tones must climb by 100 Hz from 500 to 1400 and then begin again. From 1300 the
      // expected steps are 1300, 1400, 500, 600; a gap that swallows a whole step breaks this row.
      expect(steps).toEqual(steps.map((_, at) => ((begin - 500 + at * 100) % 1000) + 500))
    })
  })
})

describe('the encoder', () => {
  it('may come after the first words, and is fetched again when it did not come', async () => {
    const phone = await openPhone()
    const { page } = phone
    const file = '**/encoder.worker*'
    await page.route(file, route => route.abort())
    await phone.visit('/dev/sound/index')
    // The rejection becomes text that can be compared. A start that wrongly succeeds gives
    // undefined and fails here too.
    expect(await start(page).catch(String)).toContain('网络不可用，请联网后重试')

    await page.unroute(file)
    await page.route(file, async route => {
      // Holds the encoder back for two seconds. The take is stopped as soon as its start is
      // reported, and must still last a second or more.
      await new Promise(resolve => setTimeout(resolve, 2000))
      await route.continue()
    })
    await start(page)
    const { duration } = await page.evaluate(async () => {
      const { recorder } = window.sound
      const result = new Promise<{ duration: number }>(recorder.onStop)
      recorder.stop()
      return result
    })
    expect(duration).toBeGreaterThanOrEqual(1)
    await phone.close()
  })
})

describe('a recording that a reload interrupts', () => {
  it('can still be uploaded, also when the app has filled its storage', async () => {
    const phone = await openPhone({ as: 'consultant' })
    await phone.visit(page)
    // The storage is filled before the take begins, so both recording and recovery have to cope
    // with it.
    await phone.page.evaluate(fillStorage)
    await start(phone.page)
    await recorded(phone.page, 3)
    // The page is visited again without stopping the take. What is left of it is then found by the
    // feature name that `start` passed, 'panke'.
    await phone.visit(page)
    const { result, uploaded, stored } = await phone.page.evaluate(async () => {
      const { recorder, uploadFileInParts } = window.sound
      if (!recorder.hasInterruptedTake('panke')) throw new Error('nothing left')
      const result = await new Promise<{ tempFilePath: string | Blob; duration: number; fileSize: number }>(
        resolve => recorder.stopForUpload(resolve, 'panke'),
      )
      const uploaded = await uploadFileInParts({ filePath: result.tempFilePath as string, fileSize: 1 << 20 })
      // Downloads the stored file to count its bytes. The size given to the upload is a fixed
      // 1,048,576, so the comparison below uses the take's own `fileSize` instead.
      const stored = uploaded.data && (await (await fetch(uploaded.data.previewUrl)).blob()).size
      return { result, uploaded, stored }
    })
    expect(result.duration).toBeGreaterThanOrEqual(2)
    expect(uploaded).toMatchObject({ code: '0' })
    expect(stored).toBe(result.fileSize)
    await phone.close()
  })
})

describe('a recording of the browser itself', () => {
  it('becomes MP3 of the same length', async () => {
    const phone = await openPhone()
    await phone.visit(page)
    const { type, seconds, original } = await phone.page.evaluate(async () => {
      const secondsOf = async (sound: Blob) =>
        (await new OfflineAudioContext(1, 1, 16_000).decodeAudioData(await sound.arrayBuffer())).duration
      const recorder = new MediaRecorder(await navigator.mediaDevices.getUserMedia({ audio: true }))
      // Without a time slice the browser hands over the whole take in one event after the stop, so
      // one promise is enough.
      const data = new Promise<Blob>(resolve => (recorder.ondataavailable = ({ data }) => resolve(data)))
      recorder.start()
      await new Promise(resolve => setTimeout(resolve, 2000))
      recorder.stop()
      const mp3 = await window.sound.convertToMp3(await data)
      return { type: mp3.type, seconds: await secondsOf(mp3), original: await secondsOf(await data) }
    })
    expect(type).toBe('audio/mpeg')
    expect(original).toBeGreaterThan(1)
    // Encoding may add or drop a little at the ends, so the lengths need only agree within 0.3
    // seconds.
    expect(Math.abs(seconds - original)).toBeLessThan(0.3)
    await phone.close()
  })
})
