import { onPageShow, onPageUnload } from '@/platform/pages'
import { analyticsEvents } from '@/utils/qt-analytics'
import { definePart } from '../context'

/** Opened to force an order: how long the person then stays is reported. */
export default definePart(detail => {
  let startedAt = 0
  onPageShow(() => {
    if (detail.options.forceOrder === '1') startedAt ||= Date.now()
  })
  onPageUnload(() => {
    if (!startedAt) return
    const duration = Math.floor((Date.now() - startedAt) / 1000)
    analyticsEvents.CustomerDetail.forceOrderPageView({ vorId: detail.vorId, duration })
  })

  return {
    onForceOrderStateChange(isForcing) {
      if (isForcing) startedAt ||= Date.now()
    },
  }
})
