import { nextTick } from 'vue'
import { onPageUnload } from '@/platform/pages'
import { voiceSales } from '@/stores/voiceSales'
import { definePart } from '../context'

/** Marks the stretch of a running staff review during which this customer's page is open. */
export default definePart(detail => {
  const startVoiceSalesCustomerVisit = () => voiceSales.send('enterCustomer', detail.vorId)
  function stopVoiceSalesCustomerVisit() {
    if (voiceSales.state.activeCustomerVisit?.vorCustomerId === detail.vorId) voiceSales.send('leaveCustomer')
  }
  detail.shown.on(() => void nextTick(startVoiceSalesCustomerVisit))
  onPageUnload(stopVoiceSalesCustomerVisit)
  return {}
})
