/*
 * Defines the tabs of the project and the channel statistics and which of them a role gets to see.
 * The primary tabs choose the data scope; within it, a project tab names a section to show and a
 * channel tab a figure to ask for. Overview cards lead to sections through `jumpPages`, whose
 * values must match the `page` of a project tab. Several cards may share a section, as `sub`,
 * `purchase` and `deal` do.
 */
import { type FilterOffer, fullOffer } from './statFrame'

export type DataScope = 'project' | 'channel'

export interface SectionTab {
  id: string
  name: string
  /** Project sections: the section to show. */
  page?: string
  /** Channel sections: the figure to ask for. */
  metricCode?: string
  /**
   * Passed on to `offeredFilter`, an undefined offer leaves every part of the customer filter
   * blank.
   */
  filter?: FilterOffer
}

/** A pre-subscription need not name a house, so it can't be filtered by deal kind. */
export const customerOffer: FilterOffer = { showIntent: true, showVisitCount: true }

const projectTabs: SectionTab[] = [
  { id: 'tab-overview', name: '概览', page: 'overview' },
  { id: 'tab-clue', name: '客户线索', page: 'customerClue' },
  { id: 'tab-report', name: '报备客户', page: 'reportCustomer' },
  { id: 'tab-new', name: '新增客户', page: 'newCustomer' },
  { id: 'tab-visit', name: '到访客户', page: 'visitCustomer' },
  { id: 'tab-pre', name: '认筹客户', page: 'preCustomer', filter: customerOffer },
  { id: 'tab-sub', name: '认购客户', page: 'subCustomer', filter: fullOffer },
  { id: 'tab-sign', name: '签约客户', page: 'signCustomer', filter: fullOffer },
  { id: 'tab-payment', name: '回款客户', page: 'paymentCustomer', filter: fullOffer },
]

/**
 * The code is compared as it is, so it has to come in upper case. Only 'tab-report' depends on the
 * role.
 */
export const getProjectTabList = (roleCode: string) =>
  projectTabs.filter(tab => roleCode !== 'TDJL' || tab.id !== 'tab-report')

export const channelTabList: SectionTab[] = [
  { id: 'channel-report', name: '报备客户', metricCode: 'REPORT_CUSTOMER' },
  { id: 'channel-visit', name: '到访客户', metricCode: 'VISIT_CUSTOMER' },
  { id: 'channel-rate', name: '报备到访率', metricCode: 'VISIT_RATE' },
  { id: 'channel-sub', name: '认购客户', metricCode: 'SUB_CUSTOMER' },
  { id: 'channel-sign', name: '签约客户', metricCode: 'SIGN_CUSTOMER' },
]

/**
 * Both codes must stay equal to the `metricCode` of their channel tabs.
 */
export const funnelMetricCodes = ['REPORT_CUSTOMER', 'VISIT_CUSTOMER']

/** `hasChannelAuth` is undefined until the permission's response has arrived. */
export function getPrimaryTabList(roleCode: string, hasChannelAuth?: boolean) {
  const tabs: { value: DataScope; name: string }[] = [{ value: 'project', name: '项目数据' }]
  // 'TDJL' doesn't get the channel tab, whatever the permission. 'XSJL' loses it only on an
  // explicit false, so the tab shows while the answer is pending; other roles keep it either way.
  const isHidden = roleCode === 'TDJL' || (roleCode === 'XSJL' && hasChannelAuth === false)
  return isHidden ? tabs : [...tabs, { value: 'channel' as const, name: '渠道数据' }]
}

/** The section that an overview card opens. */
export const jumpPages: Record<string, string | undefined> = {
  clue: 'customerClue',
  report: 'reportCustomer',
  newAdd: 'newCustomer',
  visit: 'visitCustomer',
  pre: 'preCustomer',
  subscribe: 'preCustomer',
  sub: 'subCustomer',
  purchase: 'subCustomer',
  deal: 'subCustomer',
  sign: 'signCustomer',
  payment: 'paymentCustomer',
}
