/*
 * Checks that saving a feedback again after a lost answer does not store it twice, by counting the
 * POST requests the fake backend received.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { saveFeedback } from './api'

const path = '/vazaviv-feedback/feedback/v1'

// The stored feedback has the same words in both rows. With 1.jpg its file matches too, so the
// second save posts nothing; with 0.jpg it is another feedback, and a second POST follows.
it.each([
  ['once when it has arrived', 'https://files/1.jpg', 1],
  ['again when only an earlier one in the same words is there', 'https://files/0.jpg', 2],
])('sends a feedback that got no answer %s', async (_, fileUrl, times) => {
  const backend = useBackend({
    [`POST ${path}/add-feedback`]: new Error('lost'),
    [`GET ${path}/feedback-infos`]: { data: { data: [{ feedbackId: '7', feedbackDescribe: '闪退' }] } },
    [`GET ${path}/feedback-of-id`]: { data: { feedBackDetails: [{ fileType: 1, fileUrl }] } },
  })
  onTestFinished(backend.end)
  const save = () =>
    saveFeedback({
      feedbackDescribe: '闪退',
      addFeedBackDetailReq: [{ fileUrl: 'https://files/1.jpg', fileType: 1 }],
      feedbakcSystemName: 'VoraneAPP',
    })
  // The first save is expected to reject.
  await save().catch(() => {})
  delete backend.answers[`POST ${path}/add-feedback`]
  expect(await save()).toBeTruthy()
  expect(backend.paths().filter(sent => sent.startsWith('POST'))).toHaveLength(times)
})
