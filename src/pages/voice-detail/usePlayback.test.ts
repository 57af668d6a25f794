import { createApp, nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { TranscriptText } from '@/api/audioApi'
import { systemInfo } from '@/platform/system'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { usePlayback, type Player } from './usePlayback'

vi.mock('@/platform/system', async original => {
  const system = await original<typeof import('@/platform/system')>()
  return { ...system, systemInfo: vi.fn(system.systemInfo) }
})

const player = { play: vi.fn(), pauseAudio: vi.fn(), seekTo: vi.fn(), setSpeed: vi.fn(), reset: vi.fn() }
let end: () => void

function open(platform: 'android' | 'harmonyos') {
  vi.mocked(systemInfo).mockReturnValueOnce({ ...systemInfo(), platform })
  let detail!: VoiceDetail
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      detail.offer({ ...usePlayback(ref<Player>(player)), stopPoll() {}, fetchInfo: async () => true })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  end = () => app.unmount()
  Object.assign(detail, { options: { sourceType: '1' }, audioIds: ['1', '2', '3'] })
  return detail
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
})
afterEach(() => {
  end()
  vi.useRealTimers()
})

it.each([
  ['harmonyos', true, 1],
  ['harmonyos', false, 0],
  ['android', true, 0],
] as const)('on %s, playing %s, starts the next recording %i times', async (platform, isPlaying, starts) => {
  const detail = open(platform)
  detail.isPlaying = isPlaying
  await detail.commands.onPageChange(2)
  detail.isPlaying = false
  // Gone on at once, only the last one sounds.
  await detail.commands.onPageChange(3)
  expect(player.play).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(5000)
  expect(player.play).toHaveBeenCalledTimes(starts)
})

it.each([
  ['harmonyos', undefined, 0],
  ['harmonyos', true, 1],
  ['android', undefined, 1],
] as const)(
  'on %s, starting %s, a chosen fragment starts the sound %i times',
  async (platform, starts, times) => {
    const detail = open(platform)
    const fragmentsList = ['1', '2'].map(id => ({
      fileId: { id, url: `/${id}.mp3` },
      startTime: '',
      endTime: '',
    }))
    Object.assign(detail, { options: { sourceType: '4' }, fragmentsList, audioIds: ['1', '2'] })
    await detail.commands.checkRecord({ fileId: '2' }, starts)
    expect([player.reset.mock.calls, player.play.mock.calls.length]).toEqual([[[1]], times])
  },
)

it('does not begin the next recording where the one before, without a sound, was to begin', async () => {
  const detail = open('android')
  detail.commands.seekTo(90)
  await detail.commands.onPageChange(2)
  detail.audioInfo.fileId = { url: '/2.mp3' }
  await nextTick()
  expect(player.seekTo).not.toHaveBeenCalled()
})

it('leaves the next recording alone when the sound of the one before was still being fetched', async () => {
  const detail = open('android')
  detail.currentPlayTimeInSeconds = 90
  let fetched = () => {}
  detail.offer({ fetchRecord: () => new Promise<void>(done => (fetched = done)) })
  void detail.commands.refreshSound()
  await detail.commands.onPageChange(2)
  detail.audioInfo.fileId = { url: '/2.mp3' }
  fetched()
  await nextTick()
  expect([player.seekTo, player.play].map(({ mock }) => mock.calls)).toEqual([[], []])
})

it.each([
  ['outside', 'false', 150, true],
  ['outside', 'false', 149, false],
  ['outside', 'false', 64, false],
  ['outside', 'false', 10, true],
  ['outside', 'true', 150, false],
  ['outside', 'true', 10, false],
  [undefined, 'false', 150, false],
])('of a %s passage, hasAll %s, at %i s, ends the sound: %s', async (type, hasAll, seconds, ends) => {
  const detail = open('android')
  detail.options = { sourceType: '3', type, token: 'a', hasAll }
  detail.audioInfo.fileId = { url: '/1.mp3' }
  const texts = [65, 120].map(from => ({ beginTime: from * 1000, endTime: (from + 30) * 1000 }))
  detail.transcriptInfo = { talkRatios: [], texts: texts as TranscriptText[] }
  await nextTick()
  detail.isAutoPlayAudio = true
  detail.currentPlayTimeInSeconds = seconds
  await nextTick()
  expect([detail.isAutoPlayAudio, player.seekTo.mock.lastCall]).toEqual(
    ends ? [false, [65]] : [true, undefined],
  )
})
