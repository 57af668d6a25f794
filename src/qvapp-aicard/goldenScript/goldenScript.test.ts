/*
 * Runs the composables and text helpers of the golden quotes without their pages. The request
 * module is mocked, and each test that needs a server plays it with a few variables that the
 * mocked requests read and change. Many cases turn on timing: a decision, a search or an abort
 * falls between a request and its answer, and the state must still match what the server holds or
 * the user chose.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { events } from '@/platform/events'
import { mountSetup } from '@/qv-base/testing/mount'
import * as api from './api/goldenQuotes'
import { useGoldenSetup } from './useGoldenSetup'
import { useGoldenSquare } from './useGoldenSquare'
import { useRewrite } from './useRewrite'
import { useSourceChoice } from './useSourceChoice'
import { hasOnlyGrown, shortenByWeight } from './utils/quotes'

vi.mock('./api/goldenQuotes')
vi.mock('@/platform/dialogs')
// A decision waits 250 ms for its card to fly off; here that wait ends at once. The rest of the
// module stays real.
vi.mock('@vueuse/core', async original => ({ ...(await original<object>()), promiseTimeout: async () => {} }))

/**
 * The scope gives composables an owner for their effects and clean-ups, which a component would
 * otherwise be.
 */
const inScope = <T>(use: () => T) => effectScope().run(use)!
const ok = (data?: unknown) => ({ code: '0', data }) as any
// Answers of an earlier test are dropped too, so each test has to set up the requests it needs.
beforeEach(() => vi.resetAllMocks())

// The budget is 3 × 20 × 2 - 12 = 108. 54 full-width characters weigh exactly 108 and fit; 55
// weigh 110, so only those up to weight 102 stay, which is 51. For 'a' with weight 1 the limits
// are 108 and 102.
it.each([
  ['字', 54, 54],
  ['字', 55, 51],
  ['a', 108, 108],
  ['a', 109, 102],
])('shortens %s × %i to %i', (sign, length, kept) => {
  expect(shortenByWeight(sign.repeat(length))).toBe(sign.repeat(kept) + (kept < length ? '...' : ''))
})

// Ticks stay only if the old ids still lead the new list; a changed order, a shorter list or an
// empty start drops them.
it.each([
  ['ab', 'abc', true],
  ['ab', 'bac', false],
  ['ab', 'a', false],
  ['', 'a', false],
])('%s to %s keeps the ticks: %s', (before, after, kept) => {
  expect(hasOnlyGrown([...before], [...after])).toBe(kept)
})

// The last value tells whether the mocked server goes on listing decided quotes. If it drops them,
// later quotes move up into pages already read; if it keeps them, they could come back. Neither
// may make a quote be skipped or shown twice.
it.each([
  ['manager', 1, false],
  ['manager', 3, false],
  ['manager', 10, false],
  ['consultant', 1, true],
  ['consultant', 10, true],
])('shows a %s every quote once, %i at a time; listed afterwards: %s', async (role, step, isKept) => {
  const all = Array.from({ length: 35 }, (_, at) => ({ id: `q${at}` }))
  const decided: string[] = []
  // Both requests write to one array, so the order of decisions is checked alike for both roles.
  for (const request of [api.updateGoldenStatus, api.rateGoldenQuotes])
    vi.mocked(request).mockImplementation(async ids => ok(decided.push(...ids)))
  vi.mocked(api.getGoldenQuotePage).mockImplementation(async ({ page, size }) => {
    const left = all.filter(({ id }) => isKept || !decided.includes(id))
    // Copies, because a decision writes `x` and `y` into the items it is given.
    return {
      content: left.slice((page - 1) * size, page * size).map(quote => ({ ...quote })),
      total: left.length,
    }
  })
  const { quotes, getList, decide } = inScope(() => useGoldenSquare(role === 'manager'))
  await getList()
  while (quotes.list.length) {
    await decide(quotes.list.slice(0, step), true)
    await vi.waitUntil(() => !quotes.loading, { interval: 1 })
  }
  expect([decided, quotes.total]).toEqual([all.map(({ id }) => id), 0])
})

it('counts what is left when a quote is rated while the next page is loading', async () => {
  const left = [...'0123456789abcde'].map(id => ({ id }))
  const pageOf = () => ({ content: left.slice(0, 10), total: left.length })
  const requested = vi.mocked(api.getGoldenQuotePage).mockImplementation(async () => pageOf())
  vi.mocked(api.rateGoldenQuotes).mockImplementation(async ids => ok(left.splice(0, ids.length)))
  const { quotes, getList, decide } = inScope(() => useGoldenSquare(false))
  await getList()
  let answer = () => {}
  // The page is taken when it is asked for but handed over only by `answer()`, so its total may be
  // older than the ratings made meanwhile.
  requested.mockImplementationOnce(() => {
    const page = pageOf()
    return new Promise(done => (answer = () => done(page)))
  })
  for (let count = 0; count < 3; count++) await decide(quotes.list.slice(0, 1), true)
  answer()
  await vi.waitUntil(() => !quotes.loading, { interval: 1 })
  await decide(quotes.list.slice(0, 1), true)
  await vi.waitUntil(() => !quotes.loading, { interval: 1 })
  // Four ratings out of 15 leave 11.
  expect(quotes.total).toBe(left.length)
})

it('shows and counts quotes again whose ratings were cleared on another page', async () => {
  const all = [...'0123456789abcde'].map(id => ({ id }))
  let left = all
  vi.mocked(api.getGoldenQuotePage).mockImplementation(async ({ page, size }) => ({
    content: left.slice((page - 1) * size, page * size).map(quote => ({ ...quote })),
    total: left.length,
  }))
  vi.mocked(api.rateGoldenQuotes).mockImplementation(async ids =>
    ok((left = left.filter(({ id }) => !ids.includes(id)))),
  )
  const { quotes, getList, decide } = inScope(() => useGoldenSquare(false))
  await getList()
  await decide(quotes.list.slice(0, 3), true)
  await vi.waitUntil(() => !quotes.loading, { interval: 1 })
  expect(quotes.total).toBe(12)
  // The server lists all 15 again. Unless the event also empties the set of decided ids, the three
  // rated quotes would stay hidden.
  left = all
  events.emit('goldenRatingsCleared')
  await vi.waitUntil(() => !quotes.loading, { interval: 1 })
  expect([quotes.total, quotes.list[0].id]).toEqual([15, '0'])
})

it('brings a card back when its decision fails', async () => {
  // An offset of 900 plays the card that has been swiped away.
  vi.mocked(api.getGoldenQuotePage).mockResolvedValue({ content: [{ id: 'a', x: 900 }], total: 1 })
  vi.mocked(api.rateGoldenQuotes).mockRejectedValue({ code: '500' } as never)
  const { quotes, getList, decide } = inScope(() => useGoldenSquare(false))
  await getList()
  await decide(quotes.list, true)
  expect(quotes.list).toEqual([{ id: 'a', x: 0, y: 0 }])
})

it('saves ticks that a search hides, keeps an untick, and refuses a sixth', async () => {
  const staff = [...'abcdefg'].map(name => ({ consultantId: name, name, isChoose: Number(name === 'a') }))
  vi.mocked(api.getSourceConsultants).mockImplementation(async name =>
    ok(staff.filter(row => row.name.includes(name))),
  )
  const { consultants, toggleCheck, save } = inScope(() => useSourceChoice(() => {}))
  await consultants.load('')
  // 'a' starts ticked by the server, so this unticks it, ticks b to f and is refused for g, the
  // sixth.
  for (const id of 'abcdefg') toggleCheck(id)
  // This search returns 'a' with `isChoose` 1 once more, which must not undo the untick.
  await consultants.load('a')
  await save()
  expect(api.saveSourceConsultants).toHaveBeenCalledWith([...'bcdef'], undefined)
})

it('builds rewrites on one another, keeps the text after a failure, and ignores an aborted run', () => {
  const abort = vi.fn()
  const request = vi.mocked(api.goldenContentRewrite).mockReturnValue({ abort } as any)
  const last = () => request.mock.lastCall!
  const { content, loading, onTagClick, onRefresh, reset } = inScope(() =>
    useRewrite(() => ({ goldenId: '1', goldenContent: '原文' })),
  )
  const command = { value: '0', label: '扩写' }
  onTagClick(command)
  last()[1].success({ data: '改写' })
  onTagClick(command)
  expect(last()[0].goldenContent).toBe('改写')
  last()[1].fail()
  expect([content.value, loading.value]).toEqual(['改写', false])
  // A refresh starts from the quote's own text, but its failure brings the last result back.
  onRefresh()
  expect(last()[0].goldenContent).toBe('原文')
  last()[1].fail()
  expect(content.value).toBe('改写')
  onRefresh()
  // The answer below comes after the reset and must change nothing.
  reset()
  last()[1].success({ data: '迟到' })
  expect([content.value, abort.mock.calls.length]).toEqual(['', 1])
})

// The second configuration has fields, but null and an empty array both join to an empty text, so
// it counts as missing.
it.each([
  [null, 'noSources'],
  [{ sourceConfigId: null, users: [] }, 'noSources'],
  [{ sourceConfigId: '1' }, 'generating'],
])('reads the sources %j as %s', async (config, state) => {
  vi.mocked(api.getSourceConfig).mockResolvedValue(ok(config))
  vi.mocked(api.getAnalysisStatusByEstate).mockResolvedValue(ok('RUN'))
  const { setup, check } = mountSetup(() => useGoldenSetup(() => {})).result
  check()
  await vi.waitFor(() => expect(setup.state).toBe(state))
})
