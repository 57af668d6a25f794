/*
 * Checks that adding contents to the card refreshes the settings page even when the answer is
 * lost.
 */
import { expect, it, onTestFinished } from 'vitest'
import { events } from '@/platform/events'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { subAppRefreshEvents } from '@/vorenza/qv-base/utils/refreshEvents'
import { useContentRefs } from './useContentRefs'

it('has the settings page look again after a lost answer, as the user may go back to it', async () => {
  answerWith({ '/add/ref': failsWith('-88') })
  let refreshes = 0
  onTestFinished(events.on(subAppRefreshEvents.template, () => refreshes++))
  // One article is referenced already, so 3 − 1 = 2 places are free and the choice is accepted.
  const { add, toggle } = mountSetup(() => useContentRefs('article'), '?articleNum=1').result
  toggle('1')
  // `add` is awaited before `refreshes` is read, so the refresh is counted.
  expect([await add(), refreshes]).toEqual([false, 1])
})
