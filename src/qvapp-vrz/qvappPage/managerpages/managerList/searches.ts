/** The search layers of the sales manager and of the team leader. */
import type { SearchConfig, SearchTab } from '@/qvapp-vrz/components/customerSearch/useCustomerSearch'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import * as lists from '@/qvapp-vrz/util/api/manageList'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

function tab(
  id: SearchTab['type'],
  text: string,
  countKey: string,
  request: SearchTab['request'],
): SearchTab {
  const isClue = id === '4'
  const estate = () => isClue && { estateId: getCurrentIdsSync().estateId }
  return {
    id,
    text,
    countKey,
    type: id,
    isClue,
    request: query => request({ ...query, cusStage: [id], saleIds: [], sort: 1, ...estate() }),
  }
}

const count: SearchConfig['count'] = keyword => {
  const { roleCode } = getCurrentIdsSync()
  if (roleCode === 'XSJL') return customerCenterApi.getCusStageTypeCountXsjl({ keyword })
  if (roleCode === 'TDJL') return lists.fetchTeamSearchCounts({ keyword })
}

const managerTabs = [
  tab('4', '线索客户', 'estateClueCount', lists.fetchClueClientPage),
  tab('3', '待分配', 'assignedCount', lists.fetchManageCustomers),
  tab('1', '跟进中', 'followCount', lists.fetchManageCustomers),
  tab('0', '公客池', 'publicCount', lists.fetchManagePublicCustomers),
  tab('2', '垃圾箱', 'rubbishCount', lists.fetchManageRubbishCustomers),
]

export const managerSearch: SearchConfig = {
  variant: 'manager',
  placeholder: '请输入客户姓名或手机号',
  notFoundText: '相关的客户',
  keepsOnBlank: true,
  tabs: () => managerTabs,
  count,
}

const teamTabs = [
  tab('1', '团队客户', 'cusCount', lists.fetchTeamList),
  tab('0', '公客池', 'publicCount', lists.fetchTeamPublicCustomers),
]

export const teamSearch = (hasPublicPool: () => boolean): SearchConfig => ({
  variant: 'team',
  placeholder: '请输入顾问姓名或手机号',
  notFoundText: '相关的客户',
  showsTabsAtOnce: true,
  tabs: () => (hasPublicPool() ? teamTabs : teamTabs.slice(0, 1)),
  count,
})
