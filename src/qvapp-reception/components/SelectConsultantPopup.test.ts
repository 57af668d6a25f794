/*
 * Mounts the popup against a fake backend and works it through its buttons, tabs and search form,
 * as the desk would. What is checked is the outcome: the ids passed to `onConfirm`, the sections
 * that are drawn, or whether the confirm button is enabled. The fake backend has to be in place
 * before `show`, and its teardown is registered before mounting, so that it also runs when a test
 * fails halfway.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import SelectConsultantPopup from './SelectConsultantPopup.vue'

it.each([
  ['hands over a consultant who may receive', false, ['7']],
  ['hands over nobody once it has been closed', true, []],
])('%s', async (_, isClosed, chosen) => {
  // Holds the resolver of the validity check. The request stays open until the test calls it,
  // which leaves room to close the popup while the check is under way.
  let checked: (() => void) | undefined
  const backend = useBackend({
    'POST /vazaviv-crm/crm/sign/v1/tile-visit-sales': { data: { enableSales: [{ saleId: '7' }] } },
    'POST /vazaviv-crm/crm/sign/v2/visit/check-sale-valid': () =>
      new Promise(done => (checked = () => done({ data: { enableReceive: true, saleId: null } }))),
  })
  onTestFinished(backend.end)
  // Answers no to any question, and the last assertion demands that none was asked.
  const ask = vi.fn(async () => false)
  onTestFinished(standIn('dialogs', { ask }))
  const onConfirm = vi.fn()
  const { tap, view } = mount(SelectConsultantPopup, { onConfirm })
  view.show({ saleId: '7', sourceType: 'genghuan' })
  await tap('确定')
  // `checked` is set when the request arrives, so closing or answering has to wait for that.
  await vi.waitFor(() => expect(checked).toBeTruthy())
  if (isClosed) await tap('关闭')
  checked!()
  // In the closed case the list of calls is empty from the start and the poll would pass at once;
  // the pause gives a wrong late call time to appear.
  await new Promise(done => setTimeout(done, 20))
  await expect.poll(() => onConfirm.mock.calls.map(([{ saleId }]) => saleId)).toEqual(chosen)
  expect(ask).not.toHaveBeenCalled()
})

it('also offers those without a team among the teams', async () => {
  // The ids come from the positions, '0' and '1'. The team answer holds just '0', so '1' has to
  // turn up under the heading for people without a team.
  const [member, newcomer] = ['程野', '方小满'].map((name, at) => ({ saleId: String(at), name }))
  const backend = useBackend({
    'GET /vazaviv-crm/crm/sign/v1/judge-sale-showtype': { data: [0, 1] },
    'POST /vazaviv-crm/crm/sign/v1/tile-visit-sales': { data: { enableSales: [member, newcomer] } },
    'POST /vazaviv-crm/crm/sign/v1/team-visit-sales': {
      data: { enableTeams: [{ name: '一组', userSet: [member] }] },
    },
  })
  onTestFinished(backend.end)
  const { root, tap, view } = mount(SelectConsultantPopup)
  view.show({ sourceType: 'genghuan' })
  await tap('团队')
  const sections = () =>
    [...root.querySelectorAll('section')].map(one => [
      one.querySelector('h3')?.textContent,
      one.querySelector('.candidate .heading')?.textContent,
    ])
  await expect.poll(sections).toEqual([
    ['一组', '程野'],
    ['未分组', '方小满'],
  ])
})

it('confirms nobody whom a search hides', async () => {
  const path = 'POST /vazaviv-crm/crm/sign/v1/tile-visit-sales'
  const backend = useBackend({ [path]: { data: { enableSales: [{ saleId: '7', name: '程野' }] } } })
  onTestFinished(backend.end)
  const { root, view } = mount(SelectConsultantPopup)
  // Looked up anew at each call, so the disabled state is read from the button as currently drawn.
  const confirm = () => [...root.querySelectorAll('button')].find(one => one.textContent?.trim() === '确定')!
  view.show({ saleId: '7', sourceType: 'genghuan' })
  await expect.poll(() => root.textContent).toContain('程野')
  expect(confirm().disabled).toBe(false)
  // The search goes to the same path, so its answer is swapped before submitting. It no longer
  // contains '7', the consultant who was preselected by `show`.
  backend.answers[path] = { data: { enableSales: [{ saleId: '8', name: '方小满' }] } }
  await typeInto(root.querySelector('input'), '方')
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await expect.poll(() => root.textContent).toContain('方小满')
  expect(confirm().disabled).toBe(true)
})
