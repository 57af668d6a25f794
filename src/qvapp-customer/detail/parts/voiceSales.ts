import { nextTick, watch } from 'vue'
import { onPageUnload } from '@/platform/pages'
import { voiceSales } from '@/stores/voiceSales'
import { definePart } from '../context'

/** Marks the stretch of a running staff review during which this customer's page is open. */
export default definePart(detail => {
  const visitId = () => detail.visitRecord.lastVisitId || detail.options.visitId
  const startVoiceSalesCustomerVisit = () => voiceSales.send('enterCustomer', detail.vorId, visitId())
  const isMarked = () => voiceSales.state.activeCustomerVisit?.vorCustomerId === detail.vorId
  detail.shown.on(() => void nextTick(startVoiceSalesCustomerVisit))
  // The journey, which knows the last visit, loads after the page has shown.
  watch(visitId, id => id && isMarked() && startVoiceSalesCustomerVisit())
  onPageUnload(() => isMarked() && voiceSales.send('leaveCustomer'))
  return {}
})
