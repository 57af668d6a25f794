/*
 * Mounts the feedback list and the add page against a faked backend and checks that a submission
 * which finishes after its page was unmounted still shows up in the list. The GET answers with a
 * copy of `rows`, and the POST stays pending until `answer` is called, so the test decides the
 * order of events.
 */
import { expect, it, onTestFinished } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import AddFeedback from './addFeedback.page.vue'
import ProblemFeedback from './problemFeedback.page.vue'

const path = '/vazaviv-feedback/feedback/v1'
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
  // The form is gone while its POST is still pending, so the refresh of the list cannot depend on
  // it being mounted.
  unmount()
  rows.push({ feedbackId: '8', feedbackDescribe: '看板打不开' })
  answer()
  await expect.poll(() => list.textContent).toContain('看板打不开')
})
