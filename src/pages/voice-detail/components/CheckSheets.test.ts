/*
 * Checks that a judgement reaches a sentence only when the hit is that sentence's own. The list of
 * fragments is replaced by a stub that hands its `action` event to the test.
 */
import { h, type SetupContext } from 'vue'
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import CheckSheets from './CheckSheets.vue'

let judge = (_hit: object) => {}
vi.mock('@/components/recording/AudioFragment.vue', () => ({
  default: {
    emits: ['action'],
    setup(_: object, { emit }: SetupContext<['action']>) {
      // Set when the stub is mounted, so `judge` does nothing before `mount`.
      judge = hit => emit('action', hit, 1)
      return () => null
    },
  },
}))

it('shows a judgement at its own hit only', () => {
  const updateSentence = vi.fn()
  let detail!: VoiceDetail
  mount({
    setup() {
      detail = provideVoiceDetail()
      detail.offer({ updateSentence })
      return () => h(CheckSheets)
    },
  })
  const sentence = (beginTime: number, hitId: string) => ({ beginTime, text: '好', flagInfo: { hitId } })
  detail.transcriptInfo = { talkRatios: [], texts: [sentence(0, 'a'), sentence(900, 'b')] as never }
  // The begin time 0 fits the first sentence, but the hit id differs from `a`, so nothing is
  // updated.
  judge({ beginTime: 0, hitId: 'of the recording before' })
  expect(updateSentence).not.toHaveBeenCalled()
  judge({ beginTime: 900, hitId: 'b' })
  // The hit `b` is the second sentence, hence index 1; the feedback is the 1 that the stub emits.
  expect(updateSentence.mock.calls).toEqual([[1, { feedback: 1 }]])
})
