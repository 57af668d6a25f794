/*
 * Edits the analysis texts of a voice session and checks what the user sees when saving does not
 * go smoothly. The fake backend keeps one analysis with a version number, and a refused save
 * raises that version, as if someone else had written in between. The tests cover a failed reread
 * after a good save, a 409 refusal, and a refusal that arrives when another text is already being
 * edited.
 */
import { expect, it, onTestFinished } from 'vitest'
import { standIn } from '@/platform/phone'
import { type SentRequest, useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import VoiceDetail from './index.page.vue'

it('shows an edited text also when the session can not be read again', async () => {
  const analysis = { analysisStatus: 'SUCCESS', analysisVersion: 1, summary: '旧总结' }
  let reads = 0
  const backend = useBackend()
  const session = { sessionType: 'MANUAL', analysis }
  const path = '/staff/app/sales-center/staff/5/detail/voice-sessions/7'
  // Only the first read succeeds. The new text must therefore come from the save itself, since
  // each later read answers with an error.
  backend.answers[`GET ${path}`] = () => (reads++ ? { code: '500', msg: '服务繁忙' } : { data: session })
  onTestFinished(backend.end)
  const { root, tap } = mount(VoiceDetail, {}, '?targetUserId=5&sessionId=7')
  await expect.poll(() => root.textContent).toContain('旧总结')

  await tap('编辑盘销总结')
  await expect.poll(() => root.querySelector('textarea')?.value).toBe('旧总结')
  await typeInto(root.querySelector('textarea'), '新总结')
  await tap('保存')
  await expect.poll(() => backend.toasts).toContain('编辑成功')
  await expect.poll(() => root.textContent).toContain('新总结')
})

// Each row gives the text stored by the time of the refusal, the text then expected in the editor,
// and the number of saves. An undefined text means that the editor has closed.
it.each([
  ['a colleague’s newer text is shown beside the own one, which stays', '同事的总结', '新总结', 2],
  ['the own text has arrived although its answer was lost', '新总结', undefined, 1],
])('after a refusal because %s', async (_, stored, text, saves) => {
  const backend = useBackend()
  const path = '/staff/app/sales-center/staff/5/detail/voice-sessions/7'
  const analysis = { analysisStatus: 'SUCCESS', analysisVersion: 1, summary: '旧总结' }
  const bases: number[] = []
  // The copy keeps an answer already delivered from changing when the refusal below alters the
  // stored analysis.
  backend.answers[`GET ${path}`] = () => ({ data: { sessionType: 'MANUAL', analysis: { ...analysis } } })
  backend.answers[`PUT ${path}/analysis`] = ({ data }: SentRequest) => {
    bases.push(data.baseAnalysisVersion)
    if (bases.length > 1) return { data: null }
    // The first save moves the stored analysis to version 2 before it is refused, so the page's
    // base version 1 is out of date.
    Object.assign(analysis, { analysisVersion: 2, summary: stored })
    return { code: '409', msg: '内容已更新，请刷新后重试' }
  }
  onTestFinished(backend.end)
  const { root, tap } = mount(VoiceDetail, {}, '?targetUserId=5&sessionId=7')
  await expect.poll(() => root.textContent).toContain('旧总结')
  await tap('编辑盘销总结')
  await expect.poll(() => root.querySelector('textarea')?.value).toBe('旧总结')
  await typeInto(root.querySelector('textarea'), '新总结')
  await tap('保存')
  await expect.poll(() => backend.toasts).toHaveLength(2)
  await expect.poll(() => root.querySelector('textarea')?.value).toBe(text)
  expect(root.textContent).toContain(stored)
  if (saves > 1) await tap('保存')
  // The second save must build on the version just read: two saves give [1, 2], and where the text
  // had already arrived only [1] is sent.
  await expect.poll(() => bases).toEqual([1, 2].slice(0, saves))
})

it('a late refusal leaves the text alone that is edited by then', async () => {
  const path = '/staff/app/sales-center/staff/5/detail/voice-sessions/7'
  const analysis = { analysisVersion: 1, summary: '旧总结', improvementSuggestion: '旧建议' }
  const bodies: object[] = []
  let refuse = () => {}
  const backend = useBackend({
    [`GET ${path}`]: () => ({ data: { sessionType: 'MANUAL', analysis: { ...analysis } } }),
    [`PUT ${path}/analysis`]: ({ data }: SentRequest) => {
      // push returns the new length, so the first save hangs until refuse() is called and later
      // ones succeed.
      if (bodies.push(data) > 1) return { data: null }
      return new Promise(done => {
        refuse = () => {
          Object.assign(analysis, { analysisVersion: 2, summary: '同事的总结' })
          done({ code: '409', msg: '内容已更新，请刷新后重试' })
        }
      })
    },
  })
  // Answers yes to whatever the page asks, so that Escape can close the editor with unsaved text
  // in it.
  const putBack = standIn('dialogs', { ask: async () => true })
  onTestFinished(() => (putBack(), backend.end()))
  const { root, tap } = mount(VoiceDetail, {}, '?targetUserId=5&sessionId=7')
  // A closing dialog stays in the document during its leave transition; leaving it out makes this
  // find the open editor only. The result is null when none is open, despite the cast.
  const field = () =>
    root.querySelector('[role=dialog]:not(.panel-leave-active) textarea') as HTMLTextAreaElement
  await tap('编辑盘销总结')
  await expect.poll(() => field()?.value).toBe('旧总结')
  await typeInto(field(), '新总结')
  await tap('保存')
  await expect.poll(() => bodies).toHaveLength(1)
  field().dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await expect.poll(field).toBeNull()

  await tap('编辑提升建议')
  await expect.poll(() => field()?.value).toBe('旧建议')
  await typeInto(field(), '新建议')
  refuse()
  // Waiting for both toasts makes sure the refusal has been handled before the open editor is
  // checked.
  await expect.poll(() => backend.toasts).toHaveLength(2)
  expect(root.querySelector('[role=dialog]:not(.panel-leave-active)')!.textContent).not.toContain('同事')
  expect(field().value).toBe('新建议')
})
