/*
 * Follows an edit through the team list and the search opened over it: both have to show the new
 * name, and the list must go on asking with its own sorting.
 */
import { expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import TeamList from './teamList.page.vue'

vi.mock('virtua/vue', () => ({
  Virtualizer: (props: any, { slots }: any) => props.data.map((item: unknown) => slots.default({ item })),
}))

it("shows an edited customer in the team's search, and keeps the filter of the list below", async () => {
  saveAuthConfig({ user: { currentRoleCode: 'TDJL' } as any })
  // Plays the server's record and is answered as a copy, so the new name becomes visible only
  // through another request.
  const customer = { oppId: '1', cusId: '1', name: '荆溪' }
  const sent = answerWith({ '/get-team-list': () => ({ data: [{ ...customer }], totalPages: 1 }) })
  const { page, root, tap } = mount(TeamList)
  page.scroller.value = root.firstElementChild as HTMLElement
  await expect.poll(() => root.textContent).toContain('荆溪')
  await tap('搜索')
  // Looked up afresh at each use, and in the whole document instead of the mounted root.
  const search = () => document.querySelector('[aria-label=搜索客户]')!
  await typeInto(search().querySelector('input'), '荆')
  search().querySelector('form')!.requestSubmit()
  await expect.poll(() => search().textContent).toContain('荆溪')

  // The record changes before the event, so that a reload set off by it finds the new name.
  customer.name = '荆楚'
  events.emit('clienteleEditJump', { editType: 'edit', oppId: '1' })
  await expect.poll(() => search().textContent).toContain('荆楚')
  await tap('取消')
  await expect.poll(() => root.textContent).toContain('荆楚')
  // Requests without a keyword are the list's own. A sort other than 4 among them would mean that
  // the reload had lost its filter.
  const sorts = sent('/get-team-list').filter(({ keyword }) => !keyword)
  expect(new Set(sorts.map(({ sort }) => sort))).toEqual(new Set([4]))
})
