/*
 * Checks that the guide is placed only once the page has settled, and that the choice made at that
 * moment holds when the reminders and the reception go away afterwards.
 */
import { nextTick } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { openDetail } from '../testing'
import guide from './guide'

it.each([
  ['comes with an ordinary customer', 0, false, ['guide']],
  ['waits for a customer without reminders', 1, false, []],
  ['waits for a customer without a running reception', 0, true, []],
])('%s', async (_, reminders, hasReception, expected) => {
  let running = { hasReception }
  const page = openDetail('', detail => {
    detail.offer({ getRunningReception: () => running })
    guide(detail)
  })
  onTestFinished(page.close)
  const { detail } = page
  const shown = () => detail.placed('popups').map(({ id }) => id)
  detail.hintList = Array(reminders).fill({ id: '1' })
  expect(shown()).toEqual([])
  detail.isSettled = true
  await nextTick()
  expect(shown()).toEqual(expected)
  // Nothing would hold the guide back any more, so a second decision would show it in both waiting
  // cases.
  detail.hintList = []
  running = { hasReception: false }
  await nextTick()
  expect(shown()).toEqual(expected)
})
