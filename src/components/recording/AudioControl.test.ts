import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standInPlayer } from '@/platform/audio/testPlayer'
import { systemInfo } from '@/platform/system'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { obtainAudioContext } from '@/qv-base/composables/useGlobalBGPlayer'
import AudioControl from './AudioControl.vue'

vi.mock('@/qv-base/utils/logs')
vi.mock('@/platform/system', async original => {
  const system = await original<typeof import('@/platform/system')>()
  return { ...system, systemInfo: vi.fn(system.systemInfo) }
})

let phone: ReturnType<typeof standInPlayer>
const closings: (() => void)[] = []

async function open(audioUrl = '/a.mp3', startsAt = 0) {
  let bar: any
  const props = { audioUrl, startsAt, totalDuration: 60, isAutoPlayAudio: true }
  const app = createApp(() => h(AudioControl, { ...props, ref: (one: any) => (bar = one) }))
  app.mount(document.createElement('div'))
  closings.push(() => app.unmount())
  await nextTick()
  phone.report('canplay')
  return bar
}

beforeEach(() => {
  vi.useFakeTimers()
  phone = standInPlayer()
  obtainAudioContext(false)
})
afterEach(() => {
  closings.splice(0).forEach(close => close())
  phone.restore()
  vi.useRealTimers()
})

it.each([
  ['its own button', (bar: any) => bar.play()],
  ['the lock screen', () => phone.player.play()],
])('begins where the slider was left last while nothing played: by %s', async (_, start) => {
  const bar = await open()
  bar.seekTo(20)
  bar.seekTo(30)
  expect([phone.sound.runs, phone.sound.at]).toEqual([false, 0])
  start(bar)
  expect([phone.sound.runs, phone.sound.at]).toEqual([true, 30])
  // That place is used up.
  bar.pauseAudio()
  phone.sound.at = 45
  bar.play()
  expect(phone.sound.at).toBe(45)
})

it('takes the length from the sound where the record has none', async () => {
  Object.assign(phone.player, { duration: 90 })
  const { root } = mount(AudioControl, { audioUrl: '/a.mp3' })
  phone.report('canplay')
  await nextTick()
  const bar = root.querySelector('input')!
  await typeInto(bar, '70')
  bar.dispatchEvent(new Event('change'))
  await nextTick()
  expect([...root.querySelectorAll('time')].map(time => time.textContent)).toEqual(['01:10', '01:30'])
})

it('shows that the recording is on its way until its address has come', async () => {
  const props = reactive({ audioUrl: '', loading: true })
  const root = document.createElement('div')
  const app = createApp(() => h(AudioControl, props))
  app.mount(root)
  closings.push(() => app.unmount())
  const button = root.querySelector<HTMLButtonElement>('[aria-label="播放"]')!
  const state = () => [button.disabled, Boolean(button.querySelector('.van-loading'))]
  expect(state()).toEqual([true, true])
  Object.assign(props, { audioUrl: '/a.mp3' })
  await nextTick()
  phone.report('canplay')
  await nextTick()
  expect(state()).toEqual([false, false])
})

it('rests while it is moved on a system whose player needs that, and stays paused when told so', async () => {
  vi.mocked(systemInfo).mockReturnValueOnce({ ...systemInfo(), platform: 'harmonyos' })
  const bar = await open()
  bar.play()
  bar.seekTo(30)
  expect([phone.sound.runs, phone.sound.at]).toEqual([false, 0])
  vi.advanceTimersByTime(400)
  expect([phone.sound.runs, phone.sound.at]).toEqual([true, 30])
  bar.seekTo(40)
  bar.pauseAudio()
  vi.advanceTimersByTime(1000)
  expect(phone.sound.runs).toBe(false)
})

it.each([
  ['seek', (bar: any) => bar.play()],
  ['play', () => {}],
] as const)(
  'reloads the source on HarmonyOS when %s throws, and plays on from there',
  async (call, before) => {
    vi.mocked(systemInfo).mockReturnValueOnce({ ...systemInfo(), platform: 'harmonyos' })
    const bar = await open()
    before(bar)
    vi.spyOn(phone.player, call).mockImplementationOnce(() => {
      throw new Error('state')
    })
    bar.seekTo(30)
    if (call === 'play') bar.play()
    vi.advanceTimersByTime(400)
    expect(phone.sound).toEqual({ src: '/a.mp3', at: 30, runs: true })
  },
)

it('plays nothing before the start of a passage: neither after a seek nor after the end', async () => {
  const bar = await open('/a.mp3', 20)
  bar.play()
  bar.seekTo(5)
  expect(phone.sound.at).toBe(20)
  phone.sound.at = 60
  phone.report('ended')
  bar.play()
  expect(phone.sound.at).toBe(20)
})

it('begins at the beginning when a recording is opened again, and leaves the lock screen nothing', async () => {
  const bar = await open()
  bar.play()
  phone.sound.at = 25
  closings.pop()!()
  expect(phone.sound.src).toBe('')
  const again = await open()
  again.play()
  expect(phone.sound).toEqual({ src: '/a.mp3', at: 0, runs: true })
})

it('begins anew after its end, also when another recording was heard meanwhile', async () => {
  const bar = await open()
  bar.play()
  phone.report('timeupdate', { currentTime: 60 })
  phone.report('ended')
  const other = await open('/b.mp3')
  other.play()
  bar.play()
  expect(phone.sound).toEqual({ src: '/a.mp3', at: 0, runs: true })
})
