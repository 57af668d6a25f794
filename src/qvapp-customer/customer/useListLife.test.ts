/*
 * Runs `useListLife` in a bare Vue app with the real group and list composables, while a fake
 * backend answers their requests. Tests drive it through events, page hooks, stored filters and
 * the returned methods, then look at the rows, the active group or the requests sent. `open`
 * builds the app and its page, and `afterEach` unmounts the last one. Stored filters and the
 * project id live outside the app, so tests that set them reset them at their end.
 */
import { createApp, nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { CustomerRecord } from '@/api/customerApi'
import { events } from '@/platform/events'
import { pageKey } from '@/platform/pages/hooks'
import { loadPage, makePage, runHooks } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import { customerEvents } from '@/utils/customerEvents'
import { markForceTempGroup, resetTempGroupInfo, setTempGroupInfo } from '../utils/storage'
import { useCustomerGroups } from './useCustomerGroups'
import { useCustomerList } from './useCustomerList'
import { useListLife } from './useListLife'

const person: CustomerRecord = { id: '7', vorId: '7', cusName: '林晓' }
let backend: ReturnType<typeof useBackend>
let app: ReturnType<typeof createApp>
let page: ReturnType<typeof makePage>
beforeEach(() => {
  // The customer is copied at the moment of each answer: a change to `person` shows up in the next
  // answer, while rows received earlier keep their old values.
  backend = useBackend({
    'POST /customer/customer/list': () => ({ data: { content: [{ ...person }], totalPages: 1 } }),
    'GET /customer/customer/list-item': () => ({ data: { ...person } }),
    'POST /customer/customer/group-count': { data: {} },
  })
})
afterEach(() => {
  app.unmount()
  backend.end()
})

function open(isSearching: boolean, query = '') {
  const text = ref('林')
  let life!: ReturnType<typeof useListLife>
  let groups!: ReturnType<typeof useCustomerGroups>
  // `groups` is assigned only during setup, after this list is made, so the query is a function
  // and tolerates being called too early.
  const list = useCustomerList(() => groups?.query() ?? {})
  const search = useCustomerList(() => ({ key: '林' }))
  app = createApp({
    setup() {
      groups = useCustomerGroups(() => '1')
      // Each call passes the same route, the key of the kept choice, so a second `open` finds what
      // the first one left.
      const parts = { route: '', groups, list, search, text, isSearching: ref(isSearching) }
      // `getCard` resolves to undefined, not false, so only the groups can leave a gap that
      // `networkBack` has to fill.
      life = useListLife({ ...parts, rowsOnShow: () => [0, 0], getCard: async () => {}, toTop() {} })
      return () => null
    },
  })
  page = makePage(`/a${query}`)
  app.provide(pageKey, page)
  app.mount(document.createElement('div'))
  // The load hook is registered in setup, so the page can be loaded only after mounting.
  loadPage(page)
  return { life, groups, list, search, text }
}

it('shows a changed customer among those found and in the group behind them', async () => {
  const { list, search } = open(true)
  // Both lists must hold the old name first, or the new one could come from a first load instead
  // of the event.
  await Promise.all([list.record.reset(), search.record.reset()])
  person.cusName = '林小晓'
  events.emit(customerEvents.UpdateCustomerList, { action: 'update', id: '7' })
  await vi.waitFor(() =>
    expect([list, search].map(({ record }) => record.list[0].cusName)).toEqual(['林小晓', '林小晓']),
  )
})

it('is back on the default group after the portrait of another one has opened', async () => {
  const { life, groups } = open(false)
  groups.activeFilterId.value = '12'
  life.settleGroup()
  await vi.waitFor(() => expect(backend.requests.at(-1)?.data).toMatchObject({ groupId: '7', page: 1 }))
  backend.requests.length = 0
  // The active id is '7' already, so this call sees no difference and does not reach `showGroup`.
  life.settleGroup()
  expect([groups.activeFilterId.value, backend.requests]).toEqual(['7', []])
})

it('keeps the customers that a later request has brought sooner', async () => {
  vi.useFakeTimers()
  const { life, list } = open(false)
  const path = 'POST /customer/customer/list'
  const answer = backend.answers[path]
  // This answer never comes, which keeps `showGroup` waiting while its timer runs.
  backend.answers[path] = () => new Promise(() => {})
  void life.showGroup()
  // Lets the pending request go out before the working answer is put back.
  await vi.advanceTimersByTimeAsync(0)
  backend.answers[path] = answer
  events.emit(customerEvents.UpdateCustomerList, { action: 'refresh' })
  // Passes the 150 ms of `patience`. The refresh did not go through `showGroup`, so the first call
  // still counts as the latest, and only `record.loading` being false keeps the rows from being
  // emptied.
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()
  expect(list.record.list.map(({ id }) => id)).toEqual(['7'])
})

it('asks for other customers when it shows again under another temporary filter', async () => {
  const filterBy = (...values: string[]) =>
    setTempGroupInfo({ conditions: [{ filedCode: 'age', fieldFormat: 1, values }] })
  const asked = () => backend.requests.filter(({ path }) => path === '/customer/customer/list')
  filterBy('1')
  const { life } = open(false)
  life.settleGroup()
  await vi.waitFor(() => expect(asked()).toHaveLength(1))
  filterBy('2')
  // The active id is the same before and after; `show` notices the change from '1' to '2' because
  // it compares the conditions as JSON.
  runHooks(page, 'show')
  await vi.waitFor(() => expect(asked()).toHaveLength(2))
  expect(asked()[1].data).toMatchObject({ page: 1, tempCondition: { conditions: [{ values: ['2'] }] } })
  resetTempGroupInfo()
})

it('asks only for what was missing when the network is back, so that the list keeps its place', async () => {
  const lists = ['POST /customer/customer/list', 'GET /customer/customer-group/list']
  // Counts the requests to each path, customers first and groups second.
  const asked = () => lists.map(path => backend.paths().filter(sent => sent.startsWith(path)).length)
  backend.answers[lists[1]] = new Error('request:fail')
  // A project id that the page has not seen yet makes `show` take the way through `loadPage`.
  setEstateInfoSync({ id: '1' })
  const { list, groups } = open(false)
  runHooks(page, 'show')
  await vi.waitFor(() => expect(list.record.list).toHaveLength(1))
  await vi.waitFor(() => expect(groups.isSettled.value).toBe(true))
  // `hasGaps` is set only once all settings have settled; a signal sent before that would be
  // ignored.
  await new Promise(resolve => setTimeout(resolve))
  backend.answers[lists[1]] = { data: { allGroups: [{ id: '7', realId: '7', groupName: '全部' }] } }
  events.emit('networkBack')
  await vi.waitFor(() => expect(groups.allGroups.value).toHaveLength(1))
  events.emit('networkBack')
  // The customers were asked for once; the groups twice, for the failure and the retry. The second
  // signal adds nothing.
  expect(asked()).toEqual([1, 2])
  setEstateInfoSync({})
})

// Columns: title, query of the address, whether a filter is handed over, the expected group and
// search text, and the one group the server lists. In the third row '3' stays although only '12'
// is listed, because just a group restored from the kept choice is checked for deletion.
it.each([
  ['goes on with the group and the search of the tab', '', false, ['12', '林'], '12'],
  ['leaves the group of the tab when it was deleted meanwhile', '', false, ['7', '林'], '7'],
  ['opens with the group of its address instead', '?groupId=3', false, ['3', ''], '12'],
  ['opens with the filter that another page has handed over instead', '', true, ['0', ''], '12'],
])('%s', async (_, query, isHandedOver, expected, listedId) => {
  const allGroups = [{ id: listedId, realId: listedId, groupName: '分组' }]
  backend.answers['GET /customer/customer-group/list'] = { data: { allGroups } }
  setEstateInfoSync({ id: '1' })
  // Plays the earlier visit to the tab: the watcher in `useListLife` keeps '12' together with the
  // search text.
  open(false).groups.activeFilterId.value = '12'
  // The watcher runs on the next tick, and unmounting before that would stop it with nothing kept.
  await nextTick()
  app.unmount()
  if (isHandedOver) {
    setTempGroupInfo({ conditions: [{ filedCode: 'age', fieldFormat: 1, values: ['1'] }] })
    markForceTempGroup()
  }
  const { groups, text } = open(false, query)
  runHooks(page, 'show')
  await vi.waitFor(() => expect([groups.activeFilterId.value, text.value]).toEqual(expected))
  resetTempGroupInfo()
  setEstateInfoSync({})
})
