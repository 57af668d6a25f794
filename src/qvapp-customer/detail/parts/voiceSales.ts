import { voiceSales } from '@/stores/voiceSales'
import { definePart } from '../detailParts'

/** Marks the stretch of a running staff review during which this customer's page is open. */
export default definePart(detail => {
  detail.offer({
    startVoiceSalesCustomerVisit: () => voiceSales.send('enterCustomer', detail.vorId),
    stopVoiceSalesCustomerVisit() {
      if (voiceSales.state.activeCustomerVisit?.vorCustomerId === detail.vorId)
        voiceSales.send('leaveCustomer')
    },
  })
})
