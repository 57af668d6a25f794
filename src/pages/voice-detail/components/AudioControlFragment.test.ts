import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standInPlayer } from '@/platform/audio/testPlayer'
import { obtainAudioContext } from '@/qv-base/composables/useGlobalBGPlayer'
import type { VisitAudioFragment } from '../state'
import AudioControlFragment from './AudioControlFragment.vue'

const piece = (id: string, startTime: string, seconds: number): VisitAudioFragment => ({
  fileId: { id, url: `/${id}.mp3` },
  startTime: `2026-03-01 ${startTime}`,
  endTime: '',
  duration: seconds * 1000,
})
/**
 * On the clock b begins 90 s after a, so 30 s of silence lie between the end of a and the start of
 * b.
 */
const pieces = [piece('a', '10:00:00', 60), piece('b', '10:01:30', 30), piece('c', '10:04:00', 45)]

vi.mock('@/qv-base/utils/logs')

let phone: ReturnType<typeof standInPlayer>
let state: { audioList: VisitAudioFragment[] }
let bar: any
/**
 * The payloads of each event in order. An event that never fired has no entry, which is why the
 * tests compare with undefined.
 */
let heard: Record<string, unknown[]>
let close = () => {}

beforeEach(async () => {
  vi.useFakeTimers()
  phone = standInPlayer()
  obtainAudioContext(false)
  heard = reactive({})
  // Vue takes listeners as props, so `timeUpdate` becomes `onTimeUpdate`.
  const listeners = Object.fromEntries(
    ['timeUpdate', 'onSliderChange', 'playNextAudio', 'playCompletion'].map(name => [
      `on${name[0].toUpperCase()}${name.slice(1)}`,
      (about: unknown) => (heard[name] ??= []).push(about),
    ]),
  )
  state = reactive({ audioList: pieces })
  const root = document.createElement('div')
  const app = createApp({
    render: () =>
      h(AudioControlFragment, {
        ref: (one: any) => (bar = one),
        audioList: state.audioList,
        isAutoPlayAudio: true,
        ...listeners,
      }),
  })
  app.mount(root)
  close = () => app.unmount()
  await nextTick()
  phone.report('canplay')
  bar.play()
})
afterEach(() => {
  close()
  phone.restore()
  vi.useRealTimers()
})

const reportAt = (currentTime: number) => phone.report('timeupdate', { currentTime })

it('goes on to the next piece one second after its last second, once', () => {
  // Both positions are in the last second of a 60 s piece. The second report comes while the wait
  // is already running and must not start another.
  reportAt(59.2)
  reportAt(59.6)
  vi.advanceTimersByTime(999)
  expect(phone.sound.src).toBe('/a.mp3')
  vi.advanceTimersByTime(5000)
  expect([phone.sound.src, phone.sound.runs, heard.playNextAudio]).toEqual(['/b.mp3', true, ['b']])
  reportAt(2)
  // Two seconds into b read 92 on the clock: 90 s from the start of a to that of b, plus 2.
  expect(heard.timeUpdate.at(-1)).toBe(92)
})

it.each<[string, () => void, string]>([
  ['paused', () => bar.pauseAudio(), '/a.mp3'],
  ['sought', () => bar.seekTo(10), '/a.mp3'],
  ['switched', () => bar.reset(2), '/c.mp3'],
])('does not go on when it was %s meanwhile', (_, act, src) => {
  reportAt(59.2)
  act()
  vi.advanceTimersByTime(5000)
  expect([phone.sound.src, heard.playNextAudio]).toEqual([src, undefined])
})

it('begins anew after the last piece', () => {
  bar.reset(2)
  phone.report('ended')
  expect([phone.sound.src, phone.sound.runs, heard.playCompletion?.length]).toEqual(['/a.mp3', false, 1])
})

it('ignores a position of exactly 0', () => {
  reportAt(0)
  expect(heard.timeUpdate).toBeUndefined()
})

it('goes on from what plays when an earlier piece has arrived late', async () => {
  // The late piece moves a from index 0 to index 1. A bar that kept the old index would go on to a
  // again instead of b.
  state.audioList = [piece('late', '09:58:00', 30), ...pieces]
  await nextTick()
  phone.report('ended')
  expect([phone.sound.src, heard.playNextAudio]).toEqual(['/b.mp3', ['b']])
})
