/*
 * Checks how the customer tab reacts to edit events and what it sends when the order of clues
 * changes.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useCustomerTab } from './useCustomerTab'

it('shows the top of the list, where a new customer stands', () => {
  answerWith({})
  onTestFinished(() => void vi.restoreAllMocks())
  const { page } = mountSetup(useCustomerTab)
  // A detached element stands in as the page's scroller, so its position can be set and read
  // directly.
  const area = (page.scroller.value = document.createElement('div'))
  area.scrollTop = 900
  // An edit of an existing customer must not move the list, whereas the event below, which has no
  // `editType`, brings it to the top.
  events.emit('clienteleEditJump', { editType: 'edit', oppId: '1' })
  expect(area.scrollTop).toBe(900)
  events.emit('clienteleEditJump', { current: 1, customType: 3 })
  expect(area.scrollTop).toBe(0)
})

it('names the order of clues in both fields that a server may read', async () => {
  const sent = answerWith({})
  onTestFinished(() => void vi.restoreAllMocks())
  const { result: tab } = mountSetup(useCustomerTab)
  await tab.open(1)
  await tab.changeConditions({ data: { sortTime: { field: 'sort', value: 2 } } })
  // The array must match in length too, so opening the tab and changing the order may send one
  // request each. The first carries the starting order 1, the second the chosen 2.
  expect(sent('/client-page')).toMatchObject([
    { sort: 1, sortType: 1 },
    { sort: 2, sortType: 2 },
  ])
})
