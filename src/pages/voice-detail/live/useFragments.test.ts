import { createApp } from 'vue'
import { expect, it, vi } from 'vitest'
import { getVisitFragments, type VisitAudioFragment } from '@/api/realTimeApi'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import { useFragments } from './useFragments'

vi.mock('@/api/realTimeApi')

const piece = (id: string): VisitAudioFragment => ({
  fileId: { id, url: `/${id}.mp3` },
  startTime: `2026-03-01 10:0${id}:00`,
  endTime: `2026-03-01 10:0${id}:30`,
  duration: 30_000,
})

it('begins at the newest piece, whenever the first ones come, and stays there', async () => {
  let detail!: VoiceDetail
  let load!: ReturnType<typeof useFragments>
  createApp({
    setup() {
      detail = provideVoiceDetail()
      load = useFragments(() => '601')
      return () => null
    },
  }).mount(document.createElement('div'))
  const seen = []
  for (const ids of ['', '12', '123']) {
    const data = [...ids].map(piece)
    vi.mocked(getVisitFragments).mockResolvedValueOnce({ code: '0', msg: '', data })
    await load()
    const { activeAudioIndex, currentAudioFragment, audioInfo, audioIds } = detail
    seen.push([
      activeAudioIndex,
      currentAudioFragment?.fileId.id,
      audioInfo.durationInfo.duration,
      audioIds.length,
    ])
  }
  expect(seen).toEqual([
    [0, undefined, undefined, 0],
    [1, '2', 90_000, 2],
    [1, '2', 150_000, 3],
  ])
  expect(detail.audioInfo.audioName).toBe('录音20260301100100')
})
