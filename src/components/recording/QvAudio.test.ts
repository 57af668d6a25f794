import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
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
