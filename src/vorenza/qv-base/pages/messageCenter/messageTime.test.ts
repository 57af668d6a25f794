/*
 * Tests the time labels twice: directly with a fixed clock, and in mounted rows that must relabel
 * themselves when the day changes.
 */
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import MessageRow from './messageDetail/components/MessageRow.vue'
import { formatMessageTime } from './messageTime'
import TransactionRow from './transactions/components/TransactionRow.vue'

/**
 * Months count from 0, so this is 12 March 2025, 15:00.
 */
const now = new Date(2025, 2, 12, 15).getTime()

// Within the last week a gap above five minutes earns a label: four minutes give none, six give
// `10:06`. Older messages need more than a day, so 23 hours give none and 25 give the date.
it.each([
  ['03-12 10:04', '03-12 10:00', ''],
  ['03-12 10:06', '03-12 10:00', '10:06'],
  ['03-11 10:10', '03-11 10:00', '昨天 10:10'],
  ['03-09 10:10', '03-09 10:00', '星期日 10:10'],
  ['02-09 10:00', '02-08 11:00', ''],
  ['02-09 10:00', '02-08 09:00', '02月09日'],
  ['03-12 10:00', '', ''],
])('labels %s above %s as "%s"', (time, next, label) => {
  expect(formatMessageTime(`2025-${time}:00`, next && `2025-${next}:00`, now)).toBe(label)
})

it.each([
  ['message', MessageRow],
  ['approval', TransactionRow],
])('labels an open %s as yesterday’s the next morning', async (_, Row) => {
  const noon = new Date().setHours(12, 0, 0, 0)
  const { root } = mount(Row, { mesInfo: { sendTime: String(noon) }, preTime: String(noon - 3_600_000) })
  expect(root.textContent).toMatch(/^12:00/)
  beginNextDay()
  await nextTick()
  expect(root.textContent).toMatch(/^昨天 12:00/)
})
