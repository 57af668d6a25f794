/*
 * Runs useCardFields against a simulated backend and checks the popup's two lists, the requests
 * and the stored configuration. Most tests start from open(), which mounts the composable, loads
 * the fields and opens the popup; they then move fields and save. The backend and the `saved` mock
 * start afresh for each test, and a test steers the server by replacing an entry of
 * backend.answers between two calls.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { cardFieldLimit, useCardFields } from './useCardFields'

const path = '/customer/customer/list-page/config'
const field = (cardValue: string, show: boolean) => ({ cardName: cardValue, cardValue, show })
/**
 * Twelve shown fields, f0 to f11, fill the limit exactly, so showing one of the two hidden fields
 * is refused until another is hidden.
 */
const stored = [
  ...Array.from({ length: cardFieldLimit }, (_, index) => field(`f${index}`, true)),
  field('describe', false),
  field('area', false),
]
let backend: ReturnType<typeof useBackend>
const saved = vi.fn()

async function open() {
  const cards = mountSetup(() => useCardFields(saved)).result
  await cards.getCard()
  await cards.openCardFieldPopup()
  return cards
}
beforeEach(() => {
  saved.mockClear()
  backend = useBackend({ [`GET ${path}`]: { data: stored } })
})
afterEach(() => backend.end())

it('shows twelve fields at most, the description last and any other first', async () => {
  const { cardFieldPopup: popup, toggleCardField } = await open()
  toggleCardField({ index: 0, actionType: 'show' })
  expect(backend.toasts).toEqual(['为保证客户列表页显示效果，最多支持在卡片上显示12个字段'])
  toggleCardField({ index: 0, actionType: 'hide' })
  // Index 0 is f1 by now, because f0 has left the list. The field hidden last comes first, hence
  // f1 before f0.
  toggleCardField({ index: 0, actionType: 'hide' })
  expect(popup.hideList.map(({ cardValue }) => cardValue)).toEqual(['f1', 'f0', 'describe', 'area'])
  // The hidden list is f1, f0, describe, area, so index 2 is the description; once it has left,
  // the same index is the area.
  toggleCardField({ index: 2, actionType: 'show' })
  toggleCardField({ index: 2, actionType: 'show' })
  expect([popup.showList[0].cardValue, popup.showList.at(-1)!.cardValue]).toEqual(['area', 'describe'])
})

it('stays open with the new choice until it is stored', async () => {
  const { cardConfigList, cardFieldPopup: popup, toggleCardField, saveCardFieldConfig } = await open()
  toggleCardField({ index: 0, actionType: 'hide' })
  backend.answers[`POST ${path}`] = { code: '500', msg: '服务器忙' }
  await saveCardFieldConfig()
  expect([popup.visible, popup.showList.length, cardConfigList.value]).toEqual([true, 11, stored])
  expect(saved).not.toHaveBeenCalled()
  delete backend.answers[`POST ${path}`]
  await saveCardFieldConfig()
  // Eleven shown fields fill places 0 to 10, so place 11 is the first hidden one, the f0 that was
  // moved.
  expect(backend.requests.at(-1)!.data.cards[11]).toMatchObject({
    cardValue: 'f0',
    show: false,
    customize: true,
  })
  expect([popup.visible, cardConfigList.value[0].cardValue]).toEqual([false, 'f1'])
  expect(saved).toHaveBeenCalledOnce()
})

it('forgets moves that were not stored', async () => {
  const { cardFieldPopup: popup, openCardFieldPopup, toggleCardField, saveCardFieldConfig } = await open()
  toggleCardField({ index: 0, actionType: 'hide' })
  await openCardFieldPopup()
  expect(popup.showList).toHaveLength(12)
  // Reopening has also reset the mark for changes, so this save posts nothing and still runs the
  // callback.
  await saveCardFieldConfig()
  expect(backend.paths()).toEqual([`GET ${path}`])
  expect(saved).toHaveBeenCalledOnce()
})

it('keeps what was stored when an older response arrives late', async () => {
  const { cardConfigList, getCard, toggleCardField, saveCardFieldConfig } = await open()
  toggleCardField({ index: 0, actionType: 'hide' })
  let answer = () => {}
  const isRead = new Promise<void>(resolve => (answer = resolve))
  // The read is held back until answer() is called, which happens after the save. Its twelve shown
  // fields would undo the eleven just stored.
  backend.answers[`GET ${path}`] = () => isRead.then(() => ({ data: stored }))
  const reload = getCard()
  await saveCardFieldConfig()
  answer()
  await reload
  expect(cardConfigList.value.filter(({ show }) => show)).toHaveLength(11)
})

it('opens only once the fields are known', async () => {
  // Both attempts fail: the first load and the one that opening the popup makes again.
  backend.answers[`GET ${path}`] = { code: '500', msg: '服务器忙' }
  const { cardFieldPopup: popup, openCardFieldPopup } = await open()
  expect(popup.visible).toBe(false)
  backend.answers[`GET ${path}`] = { data: stored }
  await openCardFieldPopup()
  expect([popup.visible, popup.showList.length]).toEqual([true, 12])
})

it('takes over what was chosen in a group that covers the list', async () => {
  const below = await open()
  below.cardFieldPopup.visible = false
  const { toggleCardField, saveCardFieldConfig } = await open()
  toggleCardField({ index: 0, actionType: 'hide' })
  await saveCardFieldConfig()
  // Both instances share the mock, and the event of one save reaches each of them.
  expect(saved).toHaveBeenCalledTimes(2)
  await below.openCardFieldPopup()
  expect(below.cardFieldPopup.showList).toHaveLength(11)
})
