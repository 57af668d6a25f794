/*
 * Checks that a customer's page marks its visit in the shared voiceSales store and updates the
 * mark only while it is still its own. A running recording is restored first, then two pages are
 * opened one after the other.
 */
import { nextTick } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { voiceSales } from '@/stores/voiceSales'
import { openDetail } from '../testing'
import voiceSalesPart from './voiceSales'

async function openCustomer(vorId: string, options = {}) {
  const page = openDetail('', detail => {
    Object.assign(detail, { vorId, options })
    voiceSalesPart(detail)
  })
  onTestFinished(page.close)
  void page.detail.shown.trigger(false)
  // The part sends enterCustomer a tick after the page has shown, so the mark can be read only
  // from here on.
  await nextTick()
  return page.detail
}
const mark = () => voiceSales.state.activeCustomerVisit

it('marks a customer with the last visit, also when it becomes known later', async () => {
  const recording = { mode: 'VOICE', operationStatus: 'RECORDING', recordStartTimestamp: Date.now() } as const
  voiceSales.send('restoreLocalState', recording, true)
  const first = await openCustomer('7', { visitId: '60' })
  expect(mark()).toMatchObject({ vorCustomerId: '7', visitId: '60' })
  first.visitRecord = { lastVisitId: '61' }
  await nextTick()
  expect(mark()).toMatchObject({ vorCustomerId: '7', visitId: '61' })

  // The first page now lies below another customer's.
  await openCustomer('8')
  // The mark is customer 8's by now, so the first page's watcher must not take it back.
  first.visitRecord = { lastVisitId: '62' }
  await nextTick()
  expect(mark()).toMatchObject({ vorCustomerId: '8', visitId: null })
})
