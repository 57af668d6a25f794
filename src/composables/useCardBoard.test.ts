/*
 * Drives a card board by hand: `load` hands out promises that stay open until the test answers
 * them, so responses can arrive in whatever order a test picks. Requests are numbered in the order
 * they were asked, not by card position.
 */
import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import { useCardBoard } from './useCardBoard'

type Card = { name: string; data?: string }
const cards = (names: string): Card[] => [...names].map(name => ({ name }))

function setUp() {
  const asked: { name: string; resolve(fields: Partial<Card>): void }[] = []
  const board = effectScope().run(() =>
    useCardBoard<Card>({
      shouldLoad: ({ name }) => name !== '-',
      load: ({ name }) => new Promise(resolve => asked.push({ name, resolve })),
    }),
  )!
  return {
    ...board,
    asked: () => asked.map(({ name }) => name).join(''),
    data: () => board.cardList.value.map(card => card.data),
    answer(request: number, data: string) {
      asked[request].resolve({ data })
      // The timer fires after pending microtasks, so the chain's next request is out before the
      // test goes on.
      return new Promise(resolve => setTimeout(resolve))
    },
  }
}

it('loads one card at a time and skips those that need no data', async () => {
  const board = setUp()
  board.show(cards('a-b'))
  expect(board.asked()).toBe('a')
  await board.answer(0, 'A')
  await board.answer(1, 'B')
  expect([board.asked(), board.data()]).toEqual(['ab', ['A', undefined, 'B']])
})

it('redirects a running chain to a new list and drops the late responses of the old one', async () => {
  const board = setUp()
  board.show(cards('ab'))
  void board.reload(1)
  board.show(cards('xy'))
  await board.answer(1, 'old single')
  expect(board.asked()).toBe('ab')
  // Only now does the old chain's wait end: it drops this response and continues at position 0 of
  // the new list, with `x`.
  await board.answer(0, 'old chain')
  expect([board.asked(), board.data()]).toEqual(['abx', [undefined, undefined]])
})

it("keeps a card's reload over the chain's older response, and stores nothing after a stop", async () => {
  const board = setUp()
  board.show(cards('abc'))
  void board.reload(0)
  await board.answer(1, 'new settings')
  // The reload (request 1) took the newer ticket for `a`, so the chain's own request 0 is dropped.
  await board.answer(0, 'old settings')
  board.stop()
  await board.answer(2, 'old period')
  expect([board.asked(), board.data()]).toEqual(['aab', ['new settings', undefined, undefined]])
})
