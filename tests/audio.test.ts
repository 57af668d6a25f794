/*
 * Drives the players of window.sound inside a real page and compares the positions and events they
 * report. One phone is shared, and the silent file written before the tests serves the last two,
 * while the others load an MP3 through a route that fails on purpose. A promise for an event is
 * made before the step that causes it, since an event fired earlier would be missed. Each player
 * is destroyed at the end, so it can't disturb the next test.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone()
  await phone.visit('/dev/sound/index')
  await phone.page.evaluate(async () => {
    // Twenty silent seconds.
    const data = new Uint8Array(44 + 20 * 8000)
    const view = new DataView(data.buffer)
    const words = { 0: 'RIFF', 8: 'WAVE', 12: 'fmt ', 36: 'data' }
    for (const [at, word] of Object.entries(words)) data.set(new TextEncoder().encode(word), Number(at))
    // Fills offsets 16 to 32 of the format chunk, little-endian. Two of the words pack a pair of
    // 16-bit fields: 0x10001 is PCM with one channel, 0x80001 is one byte per frame with 8 bits
    // per sample.
    for (const [at, value] of [16, 0x10001, 8000, 8000, 0x80001].entries())
      view.setUint32(16 + at * 4, value, true)
    // Both sizes leave out what precedes them: 160,036 for the RIFF chunk and 160,000 for the
    // samples.
    view.setUint32(4, data.length - 8, true)
    view.setUint32(40, data.length - 44, true)
    // Samples of 8 bits are unsigned in a WAV file, so silence is the middle value 128, not 0.
    data.fill(128, 44)
    await window.sound.writeFile('_doc/silence.wav', new Blob([data]))
  })
})
afterAll(() => phone.close())

it('begins at the chosen place when a file that failed comes after all', async () => {
  const sound = '/local-backend/piece/first-visit-0-60000.mp3'
  // Only the first request is aborted; the one after play() gets through.
  await phone.page.route(`**${sound}`, route => route.abort(), { times: 1 })
  const place = await phone.page.evaluate(async path => {
    const player = window.sound.createPlayer()
    const next = (event: 'play' | 'error') => new Promise<void>(resolve => player.on(event, () => resolve()))
    const failed = next('error')
    player.src = location.origin + path
    await failed
    // The place is chosen while the file has failed, so the player has to hold it until the sound
    // loads.
    player.seek(12)
    const started = next('play')
    player.play()
    await started
    const at = player.currentTime
    player.destroy()
    return at
  }, sound)
  expect(place).toBeGreaterThanOrEqual(12)
})

it.each([
  ['where it broke off', undefined],
  ['at a place chosen since', 40],
])('goes on %s when the rest of a file could not be loaded', async (_, chosen) => {
  const sound = '/local-backend/piece/first-visit-0-60000.mp3'
  let isBroken = true
  await phone.page.route(`**${sound}`, async route => {
    if (!isBroken) return route.continue()
    // While broken, only the opening request is answered, with the first half of the file. The
    // headers name the full length, so a file of 1001 bytes gives "bytes 0-499/1001" and the
    // player knows that more should follow. Requests for other ranges get 403.
    if (route.request().headers().range !== 'bytes=0-') return route.fulfill({ status: 403 })
    const whole = await (await route.fetch()).body()
    const body = whole.subarray(0, whole.length / 2)
    const headers = { 'content-range': `bytes 0-${body.length - 1}/${whole.length}` }
    await route.fulfill({ status: 206, contentType: 'audio/mpeg', headers, body })
  })
  // A handle keeps the same player alive in the page while isBroken, which lives in the test
  // process, is switched between the two steps.
  const player = await phone.page.evaluateHandle(async path => {
    const player = window.sound.createPlayer()
    const failed = new Promise<void>(resolve => player.on('error', () => resolve()))
    player.playbackRate = 16
    player.src = location.origin + path
    player.play()
    await failed
    return player
  }, sound)
  isBroken = false
  const [broken, place] = await player.evaluate(async (player, chosen) => {
    // Read before the seek, which may change the position.
    const broken = player.currentTime
    const started = new Promise<void>(resolve => player.on('play', () => resolve()))
    if (chosen !== undefined) player.seek(chosen)
    player.play()
    await started
    const place = player.currentTime
    player.destroy()
    return [broken, place]
  }, chosen)
  await phone.page.unroute(`**${sound}`)
  // Shows that the sound really played before it failed; from position 0 the next check would pass
  // without resuming anything.
  expect(broken).toBeGreaterThan(1)
  expect(place).toBeGreaterThanOrEqual(chosen ?? broken)
})

it('plays a passage from its start again when the rest of the file failed after its end', async () => {
  const place = await phone.page.evaluate(async () => {
    const { Audio } = window
    const element = new Audio()
    // A constructor that returns an object makes "new" yield that object, so the player gets an
    // element the test can reach. The real Audio is put back right after.
    window.Audio = function () {
      return element
    } as unknown as typeof Audio
    const player = window.sound.createPlayer()
    window.Audio = Audio
    const next = (event: 'play' | 'ended') => new Promise<void>(resolve => player.on(event, () => resolve()))
    player.playbackRate = 16
    player.until = 8
    player.src = '_doc/silence.wav'
    const ended = next('ended')
    player.play()
    await ended
    element.dispatchEvent(new Event('error'))
    // At speed 16, half a second's delay before the position is read would already add 8 seconds
    // and spoil the last check.
    player.playbackRate = 1
    const started = next('play')
    player.play()
    await started
    const at = player.currentTime
    player.destroy()
    return at
  })
  expect(place).toBeLessThan(8)
})

it('plays a passage to its end, and one sound at a time', async () => {
  const { heard, end, again, place } = await phone.page.evaluate(async () => {
    const { createPlayer } = window.sound
    const heard: string[] = []
    const make = (name: string) => {
      const player = createPlayer()
      for (const event of ['play', 'pause', 'ended'] as const)
        player.on(event, () => heard.push(`${name} ${event}`))
      return player
    }
    const next = (player: ReturnType<typeof make>, event: 'play' | 'pause' | 'ended') =>
      new Promise<void>(resolve => player.on(event, () => resolve()))

    const [first, second] = [make('first'), make('second')]
    // Slow, so that a busy machine's delay counts little.
    first.playbackRate = 0.25
    first.startTime = 5
    // This passage of 0.2 seconds takes 0.8 at a quarter speed, and a delay of 0.4 seconds moves
    // the position by just 0.1.
    first.until = 5.2
    first.src = '_doc/silence.wav'
    const ended = next(first, 'ended')
    first.play()
    await ended
    const end = first.currentTime
    const started = next(first, 'play')
    first.play()
    await started
    const again = first.currentTime
    second.src = '_doc/silence.wav'
    second.seek(12)
    const sounds = next(second, 'play')
    second.play()
    await sounds
    const place = second.currentTime
    second.destroy()
    first.destroy()
    return { heard, end, again, place }
  })
  // The pause of the first player comes from starting the second. The match is exact, so a pause
  // at the end of the passage, or an event fired by destroy(), would fail it.
  expect(heard).toEqual(['first play', 'first ended', 'first play', 'first pause', 'second play'])
  expect(end).toBeGreaterThan(5.15)
  expect(end).toBeLessThan(5.6)
  expect(again).toBeLessThan(5.5)
  expect(place).toBeGreaterThanOrEqual(12)
})
