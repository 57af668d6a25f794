/** What the AI receptionist has noticed, and the rules by which it watches a project. */
import type { ListPage } from '@/composables/usePagedList'
import { GET, PUT, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface ReceptionAlert {
  /** Of its visit. */
  id?: string
  customer: {
    id: string
    name: string
    phone?: string
    gender?: number | string
    customerAvatar?: { url?: string }
    /** The platform's id. */
    vorId: string
  }
  visit: {
    id: string
    /** The badge's reception. */
    virtualId: string
    visitTime?: string
    /** 1 for the first visit. */
    visitCount?: number
    /** 20 pushed to close, 30 about to be lost, 40 a risk. */
    tagValue?: number | string
    majorSaleUser?: { name?: string }
  }
}
export interface StrategySelection {
  checkedStrategyTemplateId?: string | number
  assignmentRuleId?: string | number
  effectiveStrategies?: { strategyTemplateId?: string | number; strategyTemplateName?: string }[]
  lastUpdatedByName?: string
  lastUpdatedAt?: string
}
export interface SegmentDuration {
  thresholdSeconds?: number
  lastUpdatedUserName?: string
  lastUpdatedTime?: string
}

type Paging = { page: number; size: number }
const live = `${servicePrefixes.VORANE_AUDIO}/app/real/time`
const rule = `${servicePrefixes.REAL_TIME_RULE}/api/realtime-rule/app/strategy-selection`

/** An alert without its visit leads nowhere. New ones push the others on to the next page: their ids tell. */
const alertPage =
  (path: string) =>
  async (
    { page, size }: Paging,
    options?: Pick<HttpRequestOptions, 'isShowToast'>,
  ): Promise<ListPage<ReceptionAlert>> => {
    const { data } = await GET<ListPage<ReceptionAlert>>({
      url: `${live}/${path}`,
      params: { page, size },
      ...options,
    })
    const alerts = data?.content?.filter(alert => alert?.visit?.id)
    return { ...data, content: alerts?.map(alert => ({ ...alert, id: alert.visit.id })) }
  }
export const getLiveAlertPage = alertPage('alerts-now-page')
export const getHistoryAlertPage = alertPage('alerts-history-page')

export const getStrategySelection = () => GET<StrategySelection>({ url: `${rule}/config` })
export const selectStrategy = (params: { assignmentRuleId: string; strategyTemplateId: string }) =>
  PUT({ url: `${rule}/select`, params })
export const getSegmentDuration = () => GET<SegmentDuration | undefined>({ url: `${live}/logic-file-config` })
export const saveSegmentDuration = (thresholdSeconds: number) =>
  PUT({ url: `${live}/logic-file-config`, params: { thresholdSeconds }, isFormatParams: true })
