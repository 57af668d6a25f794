/*
 * Follows which moment the video area requests as the sound of a reception moves. The real
 * playback commands run on a player that does nothing, and the tested steps build on one another:
 * opening the video, choosing a piece, moving the slider, a piece starting by itself and a tapped
 * sentence. Each is judged by the arguments of the latest stream request.
 */
import { h, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import type { VisitAudioFragment } from '@/api/realTimeApi'
import { mount } from '@/qv-base/testing/mount'
import { getVideoPlayback } from '../api'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import { receptionSpan } from '../live/receptionSound'
import { usePlayback } from '../usePlayback'
import VideoArea from './VideoArea.vue'

vi.mock('@/platform/video', () => ({ loadVideo: async () => () => {} }))
vi.mock('../api', () => ({
  getVideoDevices: async () => ({ code: '0', data: [{ deviceId: '9', deviceName: '前台' }] }),
  getVideoPlayback: vi.fn(async () => ({ code: '0', data: '/stream' })),
  closeVideo: vi.fn(),
}))

const player = { play() {}, pauseAudio() {}, seekTo() {}, setSpeed() {}, reset() {} }
/**
 * Three pieces of 30 s that begin 20 minutes apart, so playing time and clock soon differ widely.
 */
const pieces = ['10:00', '10:20', '10:40'].map((time, index): VisitAudioFragment => ({
  fileId: { id: String(index), url: `/${index}.mp3` },
  startTime: `2026-03-01 ${time}:00`,
  endTime: `2026-03-01 ${time}:30`,
  duration: 30_000,
}))

const asked = () => vi.mocked(getVideoPlayback).mock.lastCall?.[0]

it('shows what is chosen of a reception, not the moment that sounded before', async () => {
  let detail!: VoiceDetail
  const { root } = mount({
    setup() {
      detail = provideVoiceDetail()
      detail.offer({ ...usePlayback(ref(player)), followSound() {} })
      // The 2400 s are clock time: 40 minutes after 10:00 is the start of the third piece.
      Object.assign(detail, {
        options: { sourceType: '4' },
        fragmentsList: pieces,
        audioIds: ['0', '1', '2'],
        currentPlayTimeInSeconds: 2400,
      })
      Object.assign(detail.audioInfo, { audioId: '2', hasVideo: true, durationInfo: receptionSpan(pieces) })
      return () => h(VideoArea)
    },
  })
  // Lets the promises that are pending after mounting settle before the video is opened.
  await new Promise(done => setTimeout(done))
  detail.openVideo = true
  await vi.waitFor(() => expect(asked()).toMatchObject({ startTime: '2026-03-01 10:40:00' }))

  // Pages count from 1, so this is the piece with index 1, at 10:20.
  await detail.commands.onPageChange(2)
  await vi.waitFor(() => expect(asked()).toMatchObject({ startTime: '2026-03-01 10:20:00', audioId: '1' }))

  // Moved while paused: the player has not reported yet.
  await detail.commands.followSlider(10_000)
  await vi.waitFor(() => expect(asked()).toMatchObject({ startTime: '2026-03-01 10:00:10' }))
  // The button may not be there yet; the click throws until it is, and `waitFor` tries again.
  await vi.waitFor(() => root.querySelector<HTMLElement>('.sync')!.click())
  expect(asked()).toMatchObject({ startTime: '2026-03-01 10:00:10' })

  // The next piece begins by itself, after a gap.
  detail.commands.fragmentPlays('1')
  await vi.waitFor(() => expect(asked()).toMatchObject({ startTime: '2026-03-01 10:20:00' }))

  // In a recording of one file a sentence is tapped.
  detail.options = { sourceType: '1' }
  // Here 65 s count straight from 10:00:00. Laid over the pieces end to end they would fall 5 s
  // into the third one, at 10:40:05.
  detail.commands.playFrom(65_000)
  await vi.waitFor(() => expect(asked()).toMatchObject({ startTime: '2026-03-01 10:01:05' }))
})
