/*
 * Checks whose card a recording shows when it was opened from a visit, and when that card counts
 * as ambiguous. The real composable runs against prepared answers, so the choice between the
 * visit's card and the recording's own is tested as a whole.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { provideVoiceDetail } from './context'
import { useRecording } from './useRecording'

const shared = ['5', '6']

// Visit 6 lists the recording, so its own card is shown, and that card has no isAmbiguous field.
// Visit 7 lists none, so the recording's card for 周宁 appears instead, ambiguous when two visits
// share the recording.
it.each([
  { opener: 'of the first visit', visitId: '5', visitIds: shared, name: '周宁', isAmbiguous: false },
  { opener: 'of the second visit', visitId: '6', visitIds: shared, name: '林晓', isAmbiguous: undefined },
  { opener: 'of no visit', visitIds: shared, name: '周宁', isAmbiguous: true },
  { opener: 'of no visit', visitIds: ['5'], name: '周宁', isAmbiguous: false },
  { opener: 'of a visit that has lost it', visitId: '7', visitIds: ['5'], name: '周宁', isAmbiguous: false },
  { opener: 'of a visit that has lost it', visitId: '7', visitIds: shared, name: '周宁', isAmbiguous: true },
])(
  'shows $name for a recording of the visits $visitIds behind an opener $opener',
  async ({ visitId, visitIds, name, isAmbiguous }) => {
    const backend = useBackend({
      'GET /ai-voice/app/audio/card': { data: { visit: { visitId: '5', cusName: '周宁', visitStatus: 2 } } },
      'GET /ai-voice/app/visit/6': {
        data: { visit: { id: '6' }, customer: { name: '林晓' }, audios: [{ id: 1 }] },
      },
      'GET /ai-voice/app/visit/7': {
        data: { visit: { id: '7' }, customer: { name: '方小满' }, audios: null },
      },
      'POST /ai-voice/audio/visit-groups': {
        data: [{ customerInfoVOList: visitIds.map(id => ({ visitId: id, visitCount: 2 })) }],
      },
    })
    // Registered before anything is mounted, so the backend is ended even when an expectation
    // fails.
    onTestFinished(backend.end)
    const { result: detail } = mountSetup(() => {
      const context = provideVoiceDetail()
      context.offer(useRecording())
      return context
    })
    Object.assign(detail, { options: { sourceType: '1', id: '1', visitId }, audioIds: ['1'] })
    await detail.commands.getCard()
    // The 2 is the recording card's visitStatus, or for visit 6 the visitCount from its group.
    await vi.waitFor(() => expect(detail.visitCard).toMatchObject({ cusName: name, visitStatus: 2 }))
    // Waited for separately, as the flag may come later than the name.
    await vi.waitFor(() => expect(detail.visitCard.isAmbiguous).toBe(isAmbiguous))
  },
)
