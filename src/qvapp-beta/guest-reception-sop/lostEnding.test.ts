/*
 * Ends a review with a request that gets no answer and checks how the next visit to the page
 * treats it. The real take keeper runs on a stub recorder, while the backend either stores the
 * ending or loses it before failing. The next tap must then create a new review or send the old id
 * again, and the local file is removed just when the server is known to have that recording.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { type SentRequest, useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { createTakeKeeper } from '@/services/takes/takeKeeper'
import type { TakeRecorder } from '@/services/takes/takeRecorder'
import Review from './index.page.vue'
import { reviewTakes } from './reviewTakes'

vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))
// Replaces reviewTakes alone. The other exports of the module stay real, so the page uses the true
// subjectOf.
vi.mock('./reviewTakes', async original => ({ ...(await original<object>()), reviewTakes: vi.fn() }))

const recorder = {
  allow: async () => true,
  start: async () => 'recording',
  stop: async () => ({ path: '_doc/review.mp3', seconds: 7 }),
  isTaken: () => false,
  isRecording: () => false,
  hasTake: () => false,
  forget() {},
  onInterrupted() {},
  onLateFile() {},
} as unknown as TakeRecorder

// The stored duration tells whose ending it was. The take lasts 7 seconds, so 7 on the server
// matches it, while 40 comes from another recording and the local file must stay.
it.each([
  ['a new one, as its end was stored', true, 7, '', undefined, 1],
  ['the same, as its end never arrived', false, 7, '', '8', 0],
  ['the same, as the page was opened to go on with it', true, 7, '&sopId=8', '8', 0],
  ['a new one with its recording, as another phone has ended it', true, 40, '', undefined, 0],
])(
  'after a review ended without an answer the next one is %s',
  async (_, isStored, duration, query, id, deleted) => {
    const removeFile = vi.fn(async () => true)
    onTestFinished(standIn('files', { removeFile }))
    onTestFinished(standIn('pages', { replacePage: async () => ({ ok: true }) }))
    vi.mocked(reviewTakes).mockReturnValue(createTakeKeeper('sop', recorder, async () => ({ fileId: '900' })))
    const sent: SentRequest['data'][] = []
    const last = { id: '8', visitId: '9', stage: 1 }
    const backend = useBackend({
      'GET /panke/panke/sop/last-panke-sop': () => ({ data: last }),
      'POST /panke/panke/sop/v2/detail/8': { data: { ...last, duration } },
      'POST /panke/panke/sop/v2/submit': ({ data }) => {
        sent.push(data)
        if (data.stage !== 3) return { data: data.id ?? '8' }
        // Both outcomes look the same to the page, as the request fails either way. The difference
        // shows when the last review is read again.
        if (isStored) last.stage = 3
        return new Error('request:fail')
      },
    })
    onTestFinished(backend.end)
    const open = (more = '') => mount(Review, {}, `?id=7&visitId=9&type=3${more}`)
    const first = open()
    await first.tap('下一步')
    await first.tap('结束盘客')
    await expect.poll(() => sent.at(-1)).toMatchObject({ id: '8', stage: 3, fileId: '900', duration: 7 })
    await expect.poll(backend.isLoading).toBe(false)
    first.unmount()

    await open(query).tap('下一步')
    // The first visit sent two requests, the creation and the ending. The third is the one of the
    // second visit, and its id shows whether the old review goes on.
    await expect.poll(() => sent).toHaveLength(3)
    expect(sent[2].id).toBe(id)
    expect(removeFile).toHaveBeenCalledTimes(deleted)
  },
)
