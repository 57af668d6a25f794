/*
 * Configures the shared customer search for consultants. The permitted tabs decide which lists can
 * be searched, and each tab gets its request by its id. The number of hits comes from a separate
 * request.
 */
import type { SearchConfig, SearchTab } from '@/qvapp-vrz/components/customerSearch/useCustomerSearch'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { fetchClueClientPage } from '@/qvapp-vrz/util/api/manageList'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { type ListKind, permittedTabs } from '../../listRules'

/**
 * Typed by ListKind, so a new kind of list does not compile until it has a request. Lists 2 and 3
 * ask the same service and differ in stage and sort order, which override the query's own.
 */
const requests: Record<ListKind, SearchTab['request']> = {
  1: query => fetchClueClientPage({ ...query, estateId: getCurrentIdsSync().estateId }),
  2: query => customerCenterApi.saleCusV1({ ...query, cusStage: [1], sort: 4 }),
  3: query => customerCenterApi.saleCusV1({ ...query, cusStage: [0], sort: 1 }),
}

/** The search over the consultant's clues, customers and the public pool. */
export const consultantSearch: SearchConfig = {
  variant: 'consultant',
  placeholder: '请输入手机号或姓名',
  notFoundText: '相关客户',
  // A function, so the permitted tabs are worked out when the search asks for them and not when
  // this module loads.
  tabs: () =>
    permittedTabs().map(tab => ({
      ...tab,
      request: requests[tab.id],
      isClue: tab.id === 1,
      hidesMore: tab.id === 3,
    })),
  count: keyword => customerCenterApi.saleGlobalCount({ keyword, estateId: getCurrentIdsSync().estateId }),
  // 99 is shown as it is, 100 becomes "99+", and a missing count shows as 0.
  formatCount: count => ((count ?? 0) > 99 ? '99+' : (count ?? 0)),
}
