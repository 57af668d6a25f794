/*
 * Mounts the people picker with lists of various lengths and checks what it renders, asks its
 * parent for or requests from the backend. Where the list or its loading state changes during a
 * test, a reactive `state` is spread into the props by a render function, so each change reaches
 * the picker as new props.
 */
import { h, nextTick, reactive } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import PeoplePicker from './PeoplePicker.vue'

it('finds somebody who is on a later page', async () => {
  const state = reactive({ people: [{ userId: '1', userName: '许诺' }], loading: false, hasMore: true })
  const pages = ['陈屿', '林晓', '周宁']
  async function loadMore() {
    state.loading = true
    await Promise.resolve()
    // `pages[0]` is read before `shift` removes it, so id and name are the same text. `hasMore` is
    // worked out after the removal: it stays true with two and one names left and turns false
    // after "周宁".
    state.people.push({ userId: pages[0], userName: pages.shift()! })
    Object.assign(state, { loading: false, hasMore: pages.length > 0 })
  }
  const { root } = mount(() => h(PeoplePicker, { visible: true, ...state, onLoadMore: loadMore }))
  await nextTick()
  // Opening the picker has loaded nothing yet, so the loads that follow come from the search,
  // which needs three of them to reach "周宁".
  expect(pages).toHaveLength(3)

  await typeInto(root.querySelector('input'), '周宁')
  await vi.waitFor(() => expect(root.querySelector('.person')?.textContent ?? '').toContain('周宁'))
})

it('shows the first people whom a search finds, however far down the list was', async () => {
  const people = Array.from({ length: 90 }, (_, index) => ({ userId: index, userName: `顾问${index}` }))
  const { root } = mount(PeoplePicker, { visible: true, people })
  await nextTick()
  const list = () => root.querySelector('.list')!
  // Far down the list of 90, so that a position kept from before the search would show.
  list().scrollTop = 3000
  await typeInto(root.querySelector('input'), '顾问')
  expect(list().scrollTop).toBe(0)
})

it('has the server search by a button, and for the whole list once the text is deleted', async () => {
  const searches: string[] = []
  const { root, tap } = mount(PeoplePicker, {
    visible: true,
    remote: true,
    onSearch: (keyword: string) => searches.push(keyword),
  })
  await typeInto(root.querySelector('input'), '周宁')
  await tap('搜索')
  await typeInto(root.querySelector('input'), '')
  // The empty keyword arrives without a second tap on the button; deleting the text is enough.
  expect(searches).toEqual(['周宁', ''])
})

// The numbers are window heights. Both rows expect all 13 people, so the low window must not limit
// the first rendering to the rows that fit into it.
it.each([
  ['on a tall phone', 932],
  ['on a phone that was held sideways', 375],
])('shows everybody who fits %s before the first scroll', async (_, height) => {
  vi.stubGlobal('innerHeight', height)
  onTestFinished(() => void vi.unstubAllGlobals())
  dispatchEvent(new Event('resize'))
  const people = Array.from({ length: 13 }, (_, index) => ({ userId: index, userName: `顾问${index}` }))
  const { root } = mount(PeoplePicker, { visible: true, people })
  await nextTick()
  expect(root.querySelectorAll('.person')).toHaveLength(13)
})

it('loads the teams of people who share a name, and only then', async () => {
  const teamList = 'GET /ai-voice/organization/user/team/list'
  // The id is a number here and a text in `people`, so the team appears only if the two forms are
  // matched.
  const member = { userId: 2, userName: '方小满' }
  const backend = useBackend({ [teamList]: { data: [{ teamName: '销售二组', userInfoList: [member] }] } })
  onTestFinished(backend.end)
  const state = reactive({ people: [{ userId: '1', userName: '方小满', phone: '13800000013' }] })
  const { root } = mount(() => h(PeoplePicker, { visible: true, ...state }))
  await nextTick()
  // One "方小满" alone needs no telling apart, so no team is requested until the second one is added.
  expect(backend.requests).toEqual([])

  state.people.push({ userId: '2', userName: '方小满', phone: '' })
  await vi.waitFor(() => expect(root.textContent).toContain('销售二组'))
  expect(root.textContent).toContain('138 0000 0013')
})
