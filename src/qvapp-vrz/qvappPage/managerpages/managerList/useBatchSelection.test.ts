import { expect, it } from 'vitest'
import { useBatchSelection } from './useBatchSelection'

it('selects the whole result once its ids arrive, and a tap takes one card out', () => {
  const batch = useBatchSelection(
    () => ['1', '2'],
    () => 3,
  )
  batch.selectAll()
  expect([batch.isAllSelect, batch.isPartial, ...batch.ids]).toEqual([false, true, '1', '2'])
  batch.allIds = ['1', '2', '3']
  expect([batch.isAllSelect, batch.isPartial, ...batch.ids]).toEqual([true, false, '1', '2', '3'])

  batch.selectedCard('2')
  expect([batch.isAllSelect, ...batch.ids]).toEqual([false, '1', '3'])
  batch.selectedCard('2')
  expect(batch.isAllSelect).toBe(true)
  batch.selectAll()
  expect(batch.ids.size).toBe(0)
})

it('says so where only the loaded cards can be selected, and a second tap leaves nobody', () => {
  const loaded = ['1', '2']
  const batch = useBatchSelection(
    () => loaded,
    () => 86,
  )
  batch.selectAll()
  expect([batch.isAllSelect, batch.isPartial, batch.ids.size]).toEqual([false, true, 2])
  batch.selectAll()
  expect([batch.isPartial, batch.ids.size]).toEqual([false, 0])
})
