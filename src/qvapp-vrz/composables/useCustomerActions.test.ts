import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import { useCustomerActions } from './useCustomerActions'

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
