import { createApp, h, nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standInPlayer } from '@/platform/audio/testPlayer'
import { obtainAudioContext } from '@/qv-base/composables/useGlobalBGPlayer'
import AudioControlFragment from './AudioControlFragment.vue'

vi.mock('@/qv-base/utils/logs')
vi.mock('@/platform/system', async original => {
  const system = await original<typeof import('@/platform/system')>()
  return { ...system, systemInfo: () => ({ ...system.systemInfo(), platform: 'harmonyos' }) }
})

const audioList = [
  { fileId: { id: 'a', url: '/a.mp3' }, startTime: '2026-03-01 10:00:00', endTime: '', duration: 60_000 },
]
let phone: ReturnType<typeof standInPlayer>
let bar: any
let close = () => {}
const after = (ms: number) => (vi.advanceTimersByTime(ms), [phone.sound.runs, phone.sound.at])

beforeEach(async () => {
  vi.useFakeTimers()
  phone = standInPlayer()
  obtainAudioContext(false)
  const app = createApp(() =>
    h(AudioControlFragment, { ref: (one: any) => (bar = one), audioList, isAutoPlayAudio: true }),
  )
  app.mount(document.createElement('div'))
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

it('pauses around a seek, and stays paused when the user pauses meanwhile', () => {
  bar.seekTo(20)
  expect([after(199), after(1), after(499), after(1)]).toEqual([
    [false, 0],
    [false, 20],
    [false, 20],
    [true, 20],
  ])
  bar.seekTo(40)
  bar.pauseAudio()
  expect(after(2000)[0]).toBe(false)
})

it('reloads the fragment after a failed seek and restarts a second later', () => {
  vi.spyOn(phone.player, 'seek').mockImplementationOnce(() => {
    throw new Error('state')
  })
  bar.seekTo(20)
  expect([after(1199), after(1)]).toEqual([
    [false, 0],
    [true, 20],
  ])
})
