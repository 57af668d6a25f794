/*
 * Follows what the player bar passes to the audio control while a shared passage is loading. The
 * control is a stub whose render function records its own instance, so the last call shows the
 * current props.
 */
import { h, nextTick } from 'vue'
import { expect, it, vi } from 'vitest'
import type { TranscriptText } from '@/api/audioApi'
import { mount } from '@/qv-base/testing/mount'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import PlayerBar from './PlayerBar.vue'

/**
 * `vi.mock` is moved above the imports, so the spy is hoisted with it.
 */
const shown = vi.hoisted(() => vi.fn())
vi.mock('@/components/recording/AudioControl.vue', () => ({
  default: { props: ['loading', 'audioUrl', 'startsAt'], render: (bar: object) => shown(bar) },
}))

it('gives a buyer the sound of a shared passage only once it is known where that begins', async () => {
  let detail!: VoiceDetail
  mount({
    setup() {
      detail = provideVoiceDetail()
      detail.options = { type: 'outside', token: 'a', hasAll: 'false' }
      detail.audioInfo.fileId = { url: '/1.mp3' }
      detail.baseLoading = false
      return () => h(PlayerBar)
    },
  })
  expect(shown.mock.lastCall).toMatchObject([{ loading: true, audioUrl: '' }])
  detail.transcriptState = 'failed'
  await nextTick()
  // Without a transcript the start stays unknown: loading ends, but the address is still withheld.
  expect(shown.mock.lastCall).toMatchObject([{ loading: false, audioUrl: '' }])
  const texts = [{ beginTime: 65_000, endTime: 95_000 }] as TranscriptText[]
  detail.transcriptInfo = { talkRatios: [], texts }
  await nextTick()
  // The passage begins at 65,000 ms, which the control gets as 65 s.
  expect(shown.mock.lastCall).toMatchObject([{ audioUrl: '/1.mp3', startsAt: 65 }])
})
