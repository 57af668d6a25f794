import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { events } from '@/platform/events'
import { goBack, openPage } from '@/platform/pages'
import { answerWith } from '../testing/answerWith'
import { useCustomerActions } from './useCustomerActions'

vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  openPage: vi.fn(),
  goBack: vi.fn(async () => ({ ok: true })),
}))

it.each([
  ['a clue', { estateClueId: '1' }, false, true],
  ['a clue that became a customer', { estateClueId: '1', oppId: '2', cusId: '3' }, true, true],
  ['a customer who began as a clue', { estateClueId: '1', oppId: '2', cusId: '3' }, false, false],
])('assigns %s', (_, card, isClueList, assignsClues) => {
  const options = { offers: () => [], onChange() {}, isClueList: () => isClueList }
  const actions = effectScope().run(() => useCustomerActions(options))!
  void actions.run('assign', card)
  expect([actions.shows.allocation, actions.assignsClues]).toEqual([true, assignsClues])
})

it('finishes an action for its own card when the user opens another one meanwhile', async () => {
  let arrive = () => {}
  answerWith({ '/cancel-opp-topping': () => new Promise<void>(done => (arrive = done)) })
  const onChange = vi.fn()
  const scope = effectScope()
  const actions = scope.run(() => useCustomerActions({ offers: () => [], onChange }))!
  const unpinned = actions.run('qxzd', { oppId: 'a' })
  void actions.goDetail({ oppId: 'b' })
  arrive()
  await unpinned
  events.emit('customerCluesDetailNewIndexRefreshHandle', { type: 'pkjy' })
  scope.stop()
  vi.restoreAllMocks()
  expect(onChange.mock.calls.map(([{ action, data }]) => [action, data.oppId])).toEqual([
    ['topping', 'a'],
    ['detail:pkjy', 'b'],
  ])
})

it.each(['bq', 'lmkh'] as const)('drops %s when the user has opened another customer meanwhile', async id => {
  let arrive = () => {}
  const late = () => new Promise<[]>(done => (arrive = () => done([])))
  answerWith({ '/tag-tree': late, '/group/get': late })
  const scope = effectScope()
  const actions = scope.run(() => useCustomerActions({ offers: () => [], onChange() {} }))!
  const step = actions.run(id, { oppId: 'a', tagList: [] })
  vi.mocked(openPage).mockClear()
  void actions.goDetail({ oppId: 'b' })
  arrive()
  await step
  scope.stop()
  vi.restoreAllMocks()
  expect([actions.tags.popup.show, vi.mocked(openPage).mock.calls.length]).toEqual([false, 1])
})

it('saves the tags of a customer and stays on the page', async () => {
  const sent = answerWith({})
  const scope = effectScope()
  const actions = scope.run(() => useCustomerActions({ offers: () => [], onChange() {} }))!
  void actions.goDetail({ cusId: '1' })
  await actions.answers.saveTags([])
  scope.stop()
  vi.restoreAllMocks()
  expect([sent('/bind-tag').length, vi.mocked(goBack).mock.calls.length]).toEqual([1, 0])
})
