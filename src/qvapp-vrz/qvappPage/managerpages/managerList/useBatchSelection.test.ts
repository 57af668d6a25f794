import { expect, it } from 'vitest'
import { useBatchSelection } from './useBatchSelection'

it('selects the whole result once its ids arrive, and a tap takes one card out', () => {
  const batch = useBatchSelection(() => ['1', '2'])
  batch.selectAll()
  expect([...batch.ids]).toEqual(['1', '2'])
  batch.allIds = ['1', '2', '3']
  expect([...batch.ids]).toEqual(['1', '2', '3'])

  batch.selectedCard('2')
  expect([batch.isAllSelect, ...batch.ids]).toEqual([false, '1', '3'])
  batch.selectedCard('2')
  expect(batch.isAllSelect).toBe(true)
  batch.selectAll()
  expect(batch.ids.size).toBe(0)
})
