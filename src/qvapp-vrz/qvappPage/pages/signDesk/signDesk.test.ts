/*
 * Mounts the sign-in desk and assigns a visitor to a consultant by tapping. One test has the first
 * assignment refused, the other has two consultants with the same name.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { signDeskApi } from './api'
import SignDesk from './signDesk.page.vue'

// Without a layout no row is in view.
vi.mock('@/components/page/WindowedRows.vue', () => ({
  // Renders every row through the default slot, whatever the scroll position.
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(item => slots.default({ item })),
}))

it('keeps the chosen consultant until the assignment has succeeded', async () => {
  answerWith({
    '/sign-record-page': { data: [{ signId: '1', nickName: '方若曦' }], totalPages: 1 },
    '/saleusers-clue': [{ saleId: '5', name: '林晓' }],
  })
  const assign = vi.spyOn(signDeskApi, 'signAssign')
  // Only the first call is refused with code 400; the second goes through to the real endpoint and
  // its canned answer.
  assign.mockResolvedValueOnce({ code: '400', msg: '', data: undefined })
  const { root, tap } = mount(SignDesk)
  await tap('分配')
  await tap('林晓')
  await tap('确认')
  // Waits until nothing is inert any more, so that the second tap reaches the button.
  await expect.poll(() => root.querySelector('[inert]')).toBeNull()
  await tap('确认')
  // The consultant is not tapped again, so a second call with `saleId` 5 proves that the choice
  // was kept.
  await expect.poll(() => assign.mock.calls).toHaveLength(2)
  expect(assign).toHaveBeenLastCalledWith(expect.objectContaining({ signId: '1', saleId: '5' }))
  await expect.poll(() => root.textContent).not.toContain('林晓')
})

it('names the teams of consultants who share a name', async () => {
  // Consultant 5 is listed in a team and 6 only outside the teams, so the second one is expected
  // as 未分组.
  const sales = [5, 6].map(saleId => ({ saleId: String(saleId), name: '方小满' }))
  answerWith({
    '/sign-record-page': { data: [{ signId: '1', nickName: '方若曦' }], totalPages: 1 },
    '/saleusers-clue': sales,
    '/get-team-people': { team: [{ name: '销售一组', userSet: [sales[0]] }], userSet: [sales[1]] },
  })
  const { root, tap } = mount(SignDesk)
  await tap('分配')
  await expect.poll(() => root.textContent).toMatch(/方小满\s*销售一组.*方小满\s*未分组/)
})
