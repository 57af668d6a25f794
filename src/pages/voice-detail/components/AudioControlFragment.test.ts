import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Player, PlayerEvents } from '@/platform/audio'
import { standIn } from '@/platform/phone'
import { obtainAudioContext } from '@/qv-base/composables/useGlobalBGPlayer'
import type { VisitAudioFragment } from '../state'
import AudioControlFragment from './AudioControlFragment.vue'

const piece = (id: string, startTime: string, seconds: number): VisitAudioFragment => ({
  fileId: { id, url: `/${id}.mp3` },
  startTime: `2026-03-01 ${startTime}`,
  endTime: '',
  duration: seconds * 1000,
})
const pieces = [piece('a', '10:00:00', 60), piece('b', '10:01:30', 30), piece('c', '10:04:00', 45)]

vi.mock('@/qv-base/utils/logs')

let report: (event: keyof PlayerEvents, about?: unknown) => void
let sound: { src: string; at: number; runs: boolean }
let restore = () => {}
let bar: any
let heard: Record<string, unknown[]>
let close = () => {}

/** A player that does what it is told and reports when the test says so. */
function createPlayer(): Player {
  const hearers = new Map<string, ((about: unknown) => void)[]>()
  report = (event, about) => hearers.get(event)?.forEach(hear => hear(about))
  sound = { src: '', at: 0, runs: false }
  const player = {
    title: '',
    startTime: 0,
    get src() {
      return sound.src
    },
    set src(to: string) {
      Object.assign(sound, { src: to, at: player.startTime })
    },
    play() {
      sound.runs = true
      report('play', { duration: 0 })
    },
    pause() {
      if (!sound.runs) return
      sound.runs = false
      report('pause')
    },
    seek: (to: number) => void (sound.at = to),
    on: (event: string, hear: (about: unknown) => void) =>
      hearers.set(event, [...(hearers.get(event) ?? []), hear]),
  }
  return player as unknown as Player
}

beforeEach(async () => {
  vi.useFakeTimers()
  restore = standIn('audio', { createPlayer })
  obtainAudioContext(false)
  heard = reactive({})
  const listeners = Object.fromEntries(
    ['timeUpdate', 'onSliderChange', 'playNextAudio', 'playCompletion'].map(name => [
      `on${name[0].toUpperCase()}${name.slice(1)}`,
      (about: unknown) => (heard[name] ??= []).push(about),
    ]),
  )
  const root = document.createElement('div')
  const app = createApp({
    render: () =>
      h(AudioControlFragment, {
        ref: (one: any) => (bar = one),
        audioList: pieces,
        isAutoPlayAudio: true,
        ...listeners,
      }),
  })
  app.mount(root)
  close = () => app.unmount()
  await nextTick()
  report('canplay')
  bar.play()
})
afterEach(() => {
  close()
  restore()
  vi.useRealTimers()
})

const reportAt = (currentTime: number) => report('timeupdate', { currentTime })

it('goes on to the next piece one second after its last second, once', () => {
  reportAt(59.2)
  reportAt(59.6)
  vi.advanceTimersByTime(999)
  expect(sound.src).toBe('/a.mp3')
  vi.advanceTimersByTime(5000)
  expect([sound.src, sound.runs, heard.playNextAudio]).toEqual(['/b.mp3', true, ['b']])
  reportAt(2)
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
  expect([sound.src, heard.playNextAudio]).toEqual([src, undefined])
})

it('begins anew after the last piece', () => {
  bar.reset(2)
  report('ended')
  expect([sound.src, sound.runs, heard.playCompletion?.length]).toEqual(['/a.mp3', false, 1])
})

it('ignores a position of exactly 0', () => {
  reportAt(0)
  expect(heard.timeUpdate).toBeUndefined()
})
