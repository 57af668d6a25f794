/*
 * Checks which customer an action works on, and what it may still open, when the user does
 * something else before its answer comes. There is no component, so the composable runs in an
 * `effectScope`. `answerWith` serves the requests and returns a function that lists the bodies
 * sent to a path, while the page functions are mocked so that their calls can be counted. Several
 * cases hold an answer back, change the situation, release it through `arrive`, and then compare
 * the reports, popups and pages.
 */
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { ask } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { goBack, openPage } from '@/platform/pages'
import { answerWith } from '../testing/answerWith'
import { vrzGlobalData } from '../util/globalData'
import { type CustomerActions, useCustomerActions } from './useCustomerActions'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  openPage: vi.fn(),
  goBack: vi.fn(async () => ({ ok: true })),
}))

// The last two columns are whether the list shows clues and whether clues should be assigned. The
// second and third cards are equal, so only the kind of list decides there.
it.each([
  ['a clue', { estateClueId: '1' }, false, true],
  ['a clue that became a customer', { estateClueId: '1', oppId: '2', cusId: '3' }, true, true],
  ['a customer who began as a clue', { estateClueId: '1', oppId: '2', cusId: '3' }, false, false],
])('assigns %s', (_, card, isClueList, assignsClues) => {
  const options = { offers: () => [], onChange() {}, isClueList: () => isClueList }
  const actions = effectScope().run(() => useCustomerActions(options))!
  // The run is not awaited: the popup has to be open as soon as the call returns.
  void actions.run('assign', card)
  expect([actions.shows.allocation, actions.assignsClues]).toEqual([true, assignsClues])
})

// Each row names the action to run and the change that it should report for card "a".
it.each([
  ['qxzd', 'topping'],
  ['customer', 'cluesEdit'],
] as const)('finishes %s for its own card when the user opens another one meanwhile', async (id, change) => {
  let arrive = () => {}
  // `arrive` does nothing until the request is made, because only then is it replaced by the
  // function that resolves the answer.
  const late = () => new Promise<void>(done => (arrive = done))
  answerWith({ '/cancel-opp-topping': late, 'query/138': late, '/estate-clue-transform-cus': { oppId: 'c' } })
  const onChange = vi.fn()
  const scope = effectScope()
  const actions = scope.run(() => useCustomerActions({ offers: () => [], onChange }))!
  vi.mocked(openPage).mockClear()
  const finished = actions.run(id, { oppId: 'a', phone: '138' })
  // From here on "b" is the chosen card, while the action for "a" still waits.
  void actions.goDetail({ oppId: 'b' })
  arrive()
  await finished
  events.emit('customerCluesDetailNewIndexRefreshHandle', { type: 'pkjy', oppId: 'b' })
  // The customer's page may report a late answer after the user has left it.
  events.emit('customerCluesDetailNewIndexRefreshHandle', { type: 'guest', oppId: 'a' })
  scope.stop()
  vi.restoreAllMocks()
  // The first report keeps "a" although "b" is open. The last one shows that an id inside an event
  // outranks the open card.
  expect(onChange.mock.calls.map(([{ action, data }]) => [action, data.oppId])).toEqual([
    [change, 'a'],
    ['detail:pkjy', 'b'],
    ['detail:guest', 'a'],
  ])
  // The one page is the detail of "b". The late answer for "a" is reported but must not open a
  // page over it.
  expect(openPage).toHaveBeenCalledOnce()
})

it('starts other actions while one waits for its answer, and none twice', async () => {
  const sent = answerWith({ '/opp-topping': () => new Promise(() => {}) })
  const scope = effectScope()
  const actions = scope.run(() => useCustomerActions({ offers: () => [], onChange() {} }))!
  // The second "a" meets its own unanswered request and is dropped, while "b" has a key of its
  // own. That leaves two requests from three taps.
  for (const oppId of ['a', 'a', 'b']) void actions.run('zdkh', { oppId })
  void actions.run('call', { oppId: 'a' })
  scope.stop()
  vi.restoreAllMocks()
  expect([sent('/opp-topping'), actions.shows.phones]).toEqual([[{ oppId: 'a' }, { oppId: 'b' }], true])
})

// Different actions that move a customer share one lock, so a pending `yrljx` on "a" and "b" has
// to block `yrgkc` on "b" but not on "c".
it('moves a customer only one way at a time', async () => {
  const sent = answerWith({ '/change-phase': () => new Promise(() => {}) })
  const scope = effectScope()
  const actions = scope.run(() => useCustomerActions({ offers: () => [], onChange() {}, isTeam: true }))!
  vi.mocked(ask).mockResolvedValueOnce(true)
  void actions.batchHandle('yrljx', ['a', 'b'])
  // The question is answered asynchronously, so the request goes out a little later. It never
  // resolves, which keeps both customers locked.
  await expect.poll(() => sent('/change-phase')).toHaveLength(1)
  const isOffered = (oppId: string) => {
    void actions.run('yrgkc', { oppId })
    return actions.pool.popup.visible
  }
  // The order matters: "c" opens the popup, and it would still be visible if "b" were tried
  // afterwards.
  const offered = ['b', 'c'].map(isOffered)
  scope.stop()
  vi.restoreAllMocks()
  expect(offered).toEqual([false, true])
})

it('moves the customers that were chosen when the popup opened, and leaves a later batch alone', async () => {
  let arrive = () => {}
  const sent = answerWith({ '/change-phase': () => new Promise<void>(done => (arrive = done)) })
  const scope = effectScope()
  const actions = scope.run(() => useCustomerActions({ offers: () => [], onChange() {} }))!
  void actions.batchHandle('yrgkc', ['a', 'b'])
  void actions.pool.popup.onConfirm('无意向')
  await expect.poll(() => sent('/change-phase')).toHaveLength(1)
  // The popup closes while the first request is still out, and a second batch is chosen before
  // that request is answered.
  actions.pool.popup['onUpdate:visible'](false)
  void actions.batchHandle('yrgkc', ['c'])
  arrive()
  // A timer runs after the pending promise callbacks, so the first batch has finished before the
  // second is confirmed.
  await new Promise(done => setTimeout(done))
  void actions.pool.popup.onConfirm('无意向')
  await expect.poll(() => sent('/change-phase')).toHaveLength(2)
  // Copied while the second request is unanswered. The end of the first batch must not have
  // emptied the ids of the second.
  const next = [...vrzGlobalData.oppIds]
  scope.stop()
  vi.restoreAllMocks()
  expect([sent('/change-phase').map(({ oppIds }) => oppIds), next]).toEqual([[['a', 'b'], ['c']], ['c']])
})

/**
 * Each turn opens exactly one page itself, which is the one counted below.
 */
const turns = {
  'opened another customer': actions => actions.goDetail({ oppId: 'b' }),
  'started something else on the same one': actions => actions.run('txgj'),
} satisfies Record<string, (actions: CustomerActions) => unknown>

it.each(
  Object.entries(turns).flatMap(([name, turn]) =>
    (['bq', 'lmkh'] as const).map(id => [id, name, turn] as const),
  ),
)('drops %s when the user has %s meanwhile', async (id, _, turn) => {
  let arrive = () => {}
  // The answer is an empty list and not a failure, so it is the user's turn alone that keeps the
  // action from going on.
  const late = () => new Promise<[]>(done => (arrive = () => done([])))
  answerWith({ '/tag-tree': late, '/group/get': late })
  const scope = effectScope()
  const actions = scope.run(() => useCustomerActions({ offers: () => [], onChange() {} }))!
  const step = actions.run(id, { oppId: 'a', tagList: [] })
  // Cleared while the action still waits, so that the count covers the turn and whatever the late
  // answer might open.
  vi.mocked(openPage).mockClear()
  void turn(actions)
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
  // `saveTags` takes no card. It works on the one chosen last, which this call sets.
  void actions.goDetail({ cusId: '1' })
  await actions.answers.saveTags([])
  scope.stop()
  vi.restoreAllMocks()
  expect([sent('/bind-tag').length, vi.mocked(goBack).mock.calls.length]).toEqual([1, 0])
})
