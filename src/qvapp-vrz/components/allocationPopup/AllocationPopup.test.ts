/*
 * Tests the popup that allocates customers to consultants, with `answerWith` supplying the
 * responses and recording what was sent. The tests are about state that goes out of date: a popup
 * reopened for another customer while a request is pending, search responses that arrive late, and
 * ticks that a search has hidden. What counts in most of them is the assign request, as it shows
 * which customer goes to whom.
 */
import { h, nextTick, reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '../../testing/answerWith'
import AllocationPopup from './AllocationPopup.vue'

it('gives away no customer whose popup was closed while it waited for the joint group', async () => {
  // Collects the open joint-group requests, so that the test decides when they are answered.
  const groups: (() => void)[] = []
  const sent = answerWith({
    '/get-team-people': { userSet: [{ saleId: 5, name: '林晓' }] },
    '/joint/group/get': () => new Promise<void>(done => groups.push(done)),
  })
  const props = reactive({ visible: true, query: { oppId: '1' }, crmUserInfo: { oppId: '1' } })
  // The popup is rendered from reactive props that its own close event writes back to, so it can
  // be closed and reopened for another customer without a new mount.
  const { root, tap } = mount(() =>
    h(AllocationPopup, { ...props, 'onUpdate:visible': (isOpen: boolean) => (props.visible = isOpen) }),
  )
  const chooseAndConfirm = async () => {
    await expect.poll(() => root.textContent).toContain('林晓')
    await tap('全选')
    await tap('分配')
  }

  // Confirms for customer 1, which stays pending because the joint group hasn't been answered.
  await chooseAndConfirm()
  props.visible = false
  await nextTick()
  Object.assign(props, { visible: true, query: { oppId: '2' }, crmUserInfo: { oppId: '2' } })
  // The second request for consultants shows that the popup has started afresh for customer 2.
  await expect.poll(() => sent('/get-team-people')).toHaveLength(2)
  await tap('全选')
  // Now the confirmation for customer 1 could go on. It must not, neither for 1 nor with the ticks
  // just set for 2.
  groups.forEach(answer => answer())
  // Gives an outdated confirmation time to send something; without the pause the empty list would
  // prove nothing.
  await new Promise(done => setTimeout(done))
  expect(sent('assign')).toEqual([])

  // A new tap still works and names customer 2, so the old confirmation hasn't blocked the popup.
  await tap('分配')
  await expect.poll(() => sent('assign')).toMatchObject([{ oppIds: ['2'] }])
})

it.each([
  ['the next one is on show', false],
  ['the user has left', true],
])('reports the customer who was allocated, though %s by then', async (_, hasLeft) => {
  let release = () => {}
  const sent = answerWith({
    '/get-team-people': { userSet: [{ saleId: 5, name: '林晓' }] },
    // Holds the allocation open until the popup shows customer 2 or is gone.
    assign: () => new Promise<void>(done => (release = done)),
  })
  const props = reactive({ visible: true, query: { oppId: '1' }, crmUserInfo: { oppId: '1' } })
  const allocated: unknown[] = []
  const onAllocationSuccess = ({ card }: { card: { oppId?: string } }) => allocated.push(card.oppId)
  const { root, tap, unmount } = mount(() =>
    h(AllocationPopup, {
      ...props,
      onAllocationSuccess,
      'onUpdate:visible': (isOpen: boolean) => (props.visible = isOpen),
    }),
  )
  await expect.poll(() => root.textContent).toContain('林晓')
  await tap('全选')
  await tap('分配')
  await expect.poll(() => sent('assign')).toHaveLength(1)
  props.visible = false
  await nextTick()
  Object.assign(props, { visible: true, query: { oppId: '2' }, crmUserInfo: { oppId: '2' } })
  await nextTick()
  // Vue's `emit` does nothing once a component is unmounted, so in this case the report has to
  // reach its handler in another way.
  if (hasLeft) unmount()
  release()
  // The event carries the customer of the request, '1', not the one now on show.
  await expect.poll(() => allocated).toEqual(['1'])
  // The late success must not close the popup that is open for customer 2.
  expect(props.visible).toBe(true)
})

it('finds a consultant of another team, and offers those without a team', async () => {
  const people = {
    team: [
      { name: '一组', userSet: [{ saleId: '1', name: '程野' }] },
      { name: '二组', userSet: [{ saleId: '2', name: '许诺' }] },
    ],
    userSet: [{ saleId: '3', name: '方小满' }],
  }
  // A search keeps both teams in the answer, but empties the one without a hit.
  const found = (searchKey: string) => ({
    team: people.team.map(team => ({ ...team, userSet: team.userSet.filter(one => one.name === searchKey) })),
    userSet: people.userSet.filter(one => one.name === searchKey),
  })
  const sent = answerWith({
    '/get-team-people': ({ searchKey }: { searchKey: string }) => (searchKey ? found(searchKey) : people),
  })
  const card = { oppId: '1' }
  const { root, tap } = mount(AllocationPopup, { visible: true, query: card, crmUserInfo: card })
  const shown = () => root.querySelector('.members')?.textContent
  await expect.poll(shown).toContain('程野')
  // The first team is on show to begin with, so each hit, in the second team and then outside the
  // teams, has to be brought into view by the popup.
  for (const name of ['许诺', '方小满']) {
    await typeInto(root.querySelector('input'), name)
    root.querySelector('form')!.requestSubmit()
    await expect.poll(shown).toContain(name)
  }
  await tap('未分组')
  await tap('方小满')
  await tap('分配')
  await expect.poll(() => sent('v1/assign')).toMatchObject([{ sales: [{ saleId: '3' }] }])
})

it('keeps every team with its own consultants when the response to an earlier search comes late', async () => {
  const people = [
    { teamName: '一组', userSet: [{ saleId: '1', name: '程野' }] },
    { teamName: '二组', userSet: [{ saleId: '2', name: '许诺' }] },
  ]
  let arrive!: () => void
  // Holds back the response to the search for 程野 until the whole list has been loaded again.
  const arrival = new Promise<void>(resolve => (arrive = resolve))
  const sent = answerWith({
    '/get-team-people': async ({ searchKey }: { searchKey: string }) => {
      if (searchKey === '程野') await arrival
      // Teams without a hit are left out, so positions shift: 二组 is second in the full list but
      // first in the answer for 许诺. The empty text matches both teams.
      return { team: people.filter(team => team.userSet[0].name.includes(searchKey)) }
    },
  })
  const { root, tap } = mount(AllocationPopup, { visible: true })
  const shown = () => root.querySelector('.members')?.textContent
  async function search(name: string) {
    await typeInto(root.querySelector('input'), name)
    root.querySelector('form')!.requestSubmit()
  }
  await expect.poll(shown).toContain('程野')
  await search('程野')
  await search('')
  await expect.poll(shown).toContain('程野')
  await tap('二组')
  expect(shown()).toContain('许诺')

  // The late answer knows 一组 only and must not replace the newer list.
  arrive()
  await new Promise(done => setTimeout(done))
  await search('许诺')
  // Four requests: the opening, 程野, the empty search and 许诺.
  await expect.poll(() => sent('/get-team-people')).toHaveLength(4)
  await expect.poll(shown).toContain('许诺')
})

// On the customer edit page the button reads 确定 and the consultant is handed to `onChoose`, as
// there is no saved customer to assign yet. The last column says whether teams without a hit stay
// in the answer.
it.each([
  ['a customer', { oppId: '1' }, '', '分配', true],
  [
    'a customer who is not saved yet',
    {},
    'qvapp-vrz/qvappPage/managerpages/clienteleEdit/index',
    '确定',
    true,
  ],
  ['a customer, when only teams with a hit are found,', { oppId: '1' }, '', '分配', false],
])(
  'gives %s to nobody whom a search has hidden without a trace',
  async (_, card, url, confirm, hasAllTeams) => {
    const people = [
      { name: '一组', userSet: ['许诺', '程野'].map(name => ({ saleId: name, name })) },
      { name: '二组', userSet: [{ saleId: '易安', name: '易安' }] },
    ]
    const sent = answerWith({
      '/get-team-people': ({ searchKey }: { searchKey: string }) => ({
        team: people
          .map(team => ({ ...team, userSet: team.userSet.filter(one => one.name.includes(searchKey)) }))
          .filter(team => hasAllTeams || team.userSet.length),
      }),
    })
    const onChoose = vi.fn()
    const { root, tap } = mount(
      AllocationPopup,
      { visible: true, query: card, crmUserInfo: card, onChoose },
      url,
    )
    async function search(name: string) {
      await typeInto(root.querySelector('input'), name)
      root.querySelector('form')!.requestSubmit()
      await expect.poll(() => root.querySelector('.members')?.textContent).toContain(name)
    }
    await tap('许诺')
    await search('程野')
    // The search has hidden 许诺 from the list, yet the choice can still be seen and taken back
    // through its tag.
    await tap('移除许诺')
    expect(root.querySelector('.chosen-tags')).toBeNull()
    await tap('程野')
    await search('易安')
    // 程野 was ticked in the other team and is hidden by now; ticking 易安 leaves 易安 as the only one
    // chosen.
    await tap('易安')
    await tap(confirm)
    // Joins both ways out, the request and the `onChoose` calls, so that one expectation fits each
    // row.
    const chosen = () => [...sent('v1/assign').flatMap(({ sales }) => sales), ...onChoose.mock.calls.flat()]
    await expect.poll(chosen).toEqual([{ saleId: '易安', saleName: '易安' }])
  },
)

it('gives nobody away while a search hides who is chosen', async () => {
  let arrive = () => {}
  const sent = answerWith({
    '/get-team-people': async ({ searchKey }: { searchKey: string }) => {
      // The opening request has no search text and is answered at once; only the search hangs.
      if (searchKey) await new Promise<void>(done => (arrive = done))
      return { userSet: ['许诺', '程野'].map(name => ({ saleId: name, name })) }
    },
  })
  const card = { oppId: '1' }
  const { root, tap } = mount(AllocationPopup, { visible: true, query: card, crmUserInfo: card })
  const isConfirmOpen = () => !root.querySelector<HTMLButtonElement>('.action-button')!.disabled
  await tap('许诺')
  await typeInto(root.querySelector('input'), '程野')
  root.querySelector('form')!.requestSubmit()
  // While the search is under way the button is disabled, so a tap can't give the customer to
  // someone out of sight.
  await expect.poll(isConfirmOpen).toBe(false)
  arrive()
  // The answer contains 许诺 again, whose tick has outlasted the search and is sent.
  await tap('分配')
  await expect.poll(() => sent('v1/assign')).toMatchObject([{ sales: [{ saleId: '许诺' }] }])
})
