/*
 * Collects the ids that the route to a recording is built from, starting with those on a freshly
 * loaded card. The lookups run in a fixed order because a later one uses what an earlier one
 * found: visit and customer from the virtual visit, customer from the visit, vorId from the
 * customer. A failed lookup is logged and leaves its id unset. Whether a route can be built from
 * the result decides between opening the page and a toast.
 */
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { getVirtualVisitDetail } from '@/api/virtualVisit'
import type { StaffCard } from '@/api/staff-list-api'
import { getVisitCustomerId } from '@/api/visitor-order'
import { showToast } from '@/platform/dialogs'
import { openPage } from '@/platform/pages'
import { normalizePositiveId } from '@/utils/ids'
import { buildReceptionRecordingRoute, recordingVisitIds } from '../utils/staffList'

/** Opens the recording of a running reception, first looking up the ids that the card lacks. */
export async function openReception(refreshCard: () => Promise<StaffCard>) {
  const quietly = <T>(request: Promise<{ data?: T }>) =>
    request.then(
      ({ data }) => data,
      error => void reportError('Reception lookup', error),
    )
  const ids = await masked('加载中', async () => {
    const ids = recordingVisitIds(await refreshCard())
    // A card with a visitId but neither customerId nor vorId still needs the detail; its visitId
    // is then kept by ??=.
    if (ids.virtualId && (!ids.visitId || !(ids.customerId || ids.vorId))) {
      const detail = await quietly(getVirtualVisitDetail(ids.virtualId, { isShowToast: 'none' }))
      ids.visitId ??= normalizePositiveId(detail?.visit?.id)
      ids.customerId ??= normalizePositiveId(detail?.customer?.id)
    }
    // Still has a chance after a failed detail request, provided the card itself brought a
    // visitId.
    if (!ids.customerId && ids.visitId && !ids.vorId)
      ids.customerId = normalizePositiveId(await quietly(getVisitCustomerId({ visitId: ids.visitId })))
    if (!ids.vorId && ids.customerId)
      ids.vorId = normalizePositiveId(
        await quietly(
          GET({
            url: `${servicePrefixes.DEFAULT}/app/customer/get-vor-id`,
            params: { customerId: ids.customerId },
            isShowToast: 'none',
          }),
        ),
      )
    return ids
  })
  const route = buildReceptionRecordingRoute(ids)
  if (route) await openPage(route)
  else showToast('接待信息同步中')
}
