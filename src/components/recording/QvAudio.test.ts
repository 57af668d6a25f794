import { expect, it, onTestFinished, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { standInPlayer } from '@/platform/audio/testPlayer'
import { systemInfo } from '@/platform/system'
import { mount, typeInto } from '@/qv-base/testing/mount'
import QvAudio from './QvAudio.vue'

vi.mock('@/platform/system', async original => {
  const system = await original<typeof import('@/platform/system')>()
  return { ...system, systemInfo: vi.fn(system.systemInfo) }
})

it.each([
  ['android', true, true],
  ['android', false, false],
  ['harmonyos', true, false],
] as const)(
  'on %s with play-on-seek %s, moving the slider of a paused sound starts it: %s',
  async (platform, playOnSeek, runs) => {
    const phone = standInPlayer()
    onTestFinished(phone.restore)
    vi.mocked(systemInfo).mockReturnValue({ ...systemInfo(), platform })
    const { root } = mount(QvAudio, { url: '/a.mp3', plain: true, playOnSeek })
    Object.assign(phone.player, { duration: 60 })
    phone.report('canplay')
    await nextTick()
    const slider = root.querySelector('input')!
    await typeInto(slider, '20')
    slider.dispatchEvent(new Event('change'))
    expect([phone.sound.at, phone.sound.runs]).toEqual([20, runs])
  },
)

it.each([
  ['goes on while it plays', { url: '/a.mp3?signed=2' }, true, ['/a.mp3?signed=1', 20, true]],
  ['keeps its place when paused', { url: '/a.mp3?signed=2' }, false, ['/a.mp3?signed=2', 20, false]],
  ['gives way to another recording', { url: '/b.mp3', audioId: '8' }, true, ['/b.mp3', 0, false]],
])('a sound %s when a new address comes', async (_, change, runs, heard) => {
  const phone = standInPlayer()
  onTestFinished(phone.restore)
  const props = reactive({ url: '/a.mp3?signed=1', audioId: '7' })
  mount({ render: () => h(QvAudio, props) })
  phone.player.play()
  phone.player.seek(20)
  phone.report('timeupdate', { currentTime: 20 })
  if (!runs) phone.player.pause()
  Object.assign(props, change)
  await nextTick()
  expect([phone.sound.src, phone.sound.at, phone.sound.runs]).toEqual(heard)
})
