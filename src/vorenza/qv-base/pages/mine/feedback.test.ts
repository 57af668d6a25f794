import { expect, it, onTestFinished } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { formatDate } from '@/utils/date'
import AddFeedback from './addFeedback.page.vue'
import { saveFeedback } from './feedback'
import ProblemFeedback from './problemFeedback.page.vue'

const path = '/vazaviv-feedback/feedback/v1'
const picture = { fileUrl: 'https://files/1.jpg', fileType: 1 as const }

it.each([
  ['once when it has arrived', 0, [picture], 1],
  ['again when the same words came with other pictures', 0, [], 2],
  ['again when the same feedback was sent the day before', 1, [picture], 2],
])('sends a feedback that got no answer %s', async (_, daysAgo, feedBackDetails, times) => {
  const backend = useBackend({ [`POST ${path}/add-feedback`]: new Error('lost') })
  onTestFinished(backend.end)
  const record = {
    feedbackDescribe: '闪退',
    addFeedBackDetailReq: [picture],
    feedbakcSystemName: 'VoraneAPP',
  }
  await expect(saveFeedback(record)).rejects.toBeTruthy()

  const createTime = formatDate(Date.now() - daysAgo * 86_400_000)
  const row = { feedbackId: '7', feedbackDescribe: '闪退', createTime }
  backend.answers[`GET ${path}/feedback-infos`] = { data: { data: [row] } }
  backend.answers[`GET ${path}/feedback-of-id`] = { data: { ...row, feedBackDetails } }
  delete backend.answers[`POST ${path}/add-feedback`]
  await saveFeedback(record)
  expect(backend.paths().filter(sent => sent.startsWith('POST'))).toHaveLength(times)
})

it('lists a feedback whose page was left before it was stored', async () => {
  const rows: object[] = []
  let answer = () => {}
  const backend = useBackend({
    [`GET ${path}/feedback-infos`]: () => ({ data: { data: [...rows], totalPages: 1 } }),
    [`POST ${path}/add-feedback`]: () => new Promise(done => (answer = () => done({}))),
  })
  onTestFinished(backend.end)
  const { root: list } = mount(ProblemFeedback)
  stack.push(makePage('/feedbacks'))
  onTestFinished(() => void stack.splice(0))
  const { root, tap, unmount } = mount(AddFeedback)
  await typeInto(root.querySelector('textarea'), '看板打不开')
  await tap('提交')
  await expect.poll(() => backend.paths()).toContain(`POST ${path}/add-feedback`)
  unmount()
  rows.push({ feedbackId: '8', feedbackDescribe: '看板打不开' })
  answer()
  await expect.poll(() => list.textContent).toContain('看板打不开')
})
