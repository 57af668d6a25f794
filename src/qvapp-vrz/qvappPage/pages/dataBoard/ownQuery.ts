import { type DateChipSelection, periodQuery } from '@/qvapp-vrz/util/statisticalParams'
import { getCurrentIdsSync, getSaleUserId } from '@/vorenza/qv-base/utils/gutils'

/** The statistics query of the consultant's own figures; `customerId` is the consultant. */
export const ownQuery = (period: DateChipSelection) => ({
  ...periodQuery(period),
  timeRegion: Number(period.val),
  estateIds: [getCurrentIdsSync().estateId],
  customerId: getSaleUserId(),
  showTimeline: true,
})
