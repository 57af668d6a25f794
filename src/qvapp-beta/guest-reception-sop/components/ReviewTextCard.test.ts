import { h } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import PageLayout from '@/components/page/PageLayout.vue'
import { type Answers, useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import ReviewTextCard from './ReviewTextCard.vue'

vi.mock('@/components/page/LottieLoading.vue', () => ({ default: () => null }))

it('opens with the text that a colleague has saved since, and sends it only when it is changed', async () => {
  const stored = 'POST /panke/panke/sop/v2/sopSummary/5'
  const backend = useBackend({ [stored]: { data: { taskStatus: 2, summary: '旧总结' } } })
  onTestFinished(backend.end)
  const props = { tag: 1, sopId: '5', vorId: '7', receptionType: '4', prospectType: '' } as const
  const { root, tap } = mount(ReviewTextCard, { ...props, editable: async () => true })
  await expect.poll(() => root.textContent).toContain('旧总结')
  // The card has already loaded 旧总结, so the colleague's text can only reach the editor through a
  // new read.
  backend.answers[stored] = { data: { taskStatus: 2, summary: '同事的总结' } }
  const edits = () => backend.requests.filter(({ path }) => path.endsWith('/edit')).map(({ data }) => data)
  // The first round confirms the text as it was and the second adds to it. Only the second may
  // show up among the edits.
  for (const text of ['同事的总结', '同事的总结，周六复看']) {
    await tap('编辑盘客总结')
    await expect.poll(() => root.querySelector('textarea')?.value).toBe('同事的总结')
    await typeInto(root.querySelector('textarea'), text)
    await tap('确定')
    await expect.poll(() => root.querySelector('textarea')).toBeNull()
  }
  expect(edits()).toEqual([{ id: '5', summary: '同事的总结，周六复看' }])
})

it('takes no second edit while a text is being saved, and returns it after a failure', async () => {
  // Does nothing until the edit request arrives and puts the real answer in its place.
  let refuse = () => {}
  const answers: Answers = {
    'POST /panke/panke/sop/v2/sopSummary/5': { data: { taskStatus: 2, summary: '旧总结' } },
    'POST /panke/panke/sop/summary/edit': () =>
      new Promise(done => (refuse = () => done({ code: '500', msg: '服务繁忙' }))),
  }
  const backend = useBackend(answers)
  onTestFinished(backend.end)
  const props = { tag: 1, sopId: '5', vorId: '7', receptionType: '4', prospectType: '' } as const
  const { root, tap } = mount(() =>
    h(PageLayout, () => h(ReviewTextCard, { ...props, editable: async () => true })),
  )
  const field = () => root.querySelector('textarea')
  // closest() looks at the section and its ancestors, so a lock on the surrounding page body is
  // found too.
  const isLocked = () => Boolean(root.querySelector('section')!.closest('[inert]'))

  await tap('编辑盘客总结')
  await expect.poll(() => field()?.value).toBe('旧总结')
  await typeInto(field(), '新总结')
  await tap('确定')
  await expect.poll(isLocked).toBe(true)
  refuse()
  await expect.poll(isLocked).toBe(false)
  // The editor must still be open with the typed text, so that nothing has to be written again.
  expect(field()?.value).toBe('新总结')
})
