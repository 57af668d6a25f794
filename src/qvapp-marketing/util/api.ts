/*
 * Builds the request functions behind the marketing pages: reports, follow-ups, chooser trees,
 * teams and statistics. Calls made through `agentEndpoint` first collect the session's ids and
 * then merge in the caller's parameters. Calls made through `vrzEndpoint` skip that step here, so
 * whatever ids they need must come from the caller, as `useReReport` does with `repChannelId` and
 * `agentId`. The type argument describes the response's `data`, which callers must expect to be
 * null.
 */
import type { ChooserTree } from '@/qvapp-vrz/components/conditions/types'
import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { type VrzPage, vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import { getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import type {
  AgentCustomerReport,
  AgentStat,
  AgentTeam,
  FollowGroup,
  PersonRow,
  RecommenderMap,
  RecommendForm,
  RecommendResult,
  ReportFields,
  SaleInfo,
} from './records'

/**
 * Not every path below uses this prefix: those that begin with "/report/" are passed to the
 * request helper as they stand.
 */
const { rep } = vrzServicePrefixes
const own = `${rep}/self-agent`

/** An endpoint whose parameters begin with the user's project, channel and id. */
const agentEndpoint =
  <T = void>(method: 'GET' | 'POST', url: string) =>
  (params: object = {}) => {
    // Read inside the returned function, so every call takes the ids of that moment. Reading them
    // when the module loads would freeze the project and channel for all later requests. The
    // session's names differ from the request's: `channelId` goes out as `repChannelId`, and
    // `userId` as `agentId`.
    const { currentEstateId: estateId, channelId: repChannelId, userId: agentId } = getSessionUser()
    // The caller's parameters are spread last and therefore win: `{ agentId: 5 }` replaces the
    // session user's id. A key passed with the value undefined replaces it as well, so leave a key
    // out to keep the default.
    return vrzRequest<T | null>(url, method, { estateId, repChannelId, agentId, ...params })
  }

export const marketingApi = {
  getOverview: agentEndpoint<Partial<Record<'allCount' | 'myCount' | 'offlineCount', number>>>(
    'GET',
    `${own}/rep/v1/rep-view`,
  ),
  getReports: agentEndpoint<VrzPage<AgentCustomerReport>>('POST', `${own}/rep/v1/rep-page`),
  getReportRow: agentEndpoint<AgentCustomerReport>('GET', `${own}/rep/v1/rep-item`),
  getReport: vrzEndpoint<AgentCustomerReport | null>('POST', `${own}/rep/details`),
  getFollows: vrzEndpoint<FollowGroup[] | null>('GET', `${own}/rep/v1/rep-follows`),
  getProfile: vrzEndpoint<ReportFields | null>('GET', `${own}/rep/v1/rep-fields`),
  getRealPhone: vrzEndpoint<string | null>('GET', `${own}/rep/v1/real-phone`),
  reReport: vrzEndpoint<RecommendResult | null>('POST', `${own}/rep/v1/re-report`),
  moveReports: agentEndpoint('POST', `${own}/rep/v1/allocation`),

  getFollowerTree: vrzEndpoint<ChooserTree | null>('POST', '/report/getRepTem'),
  getDownlineTree: agentEndpoint<ChooserTree>('POST', '/report/getRepOfflineTem'),
  getRecommenderTree: agentEndpoint<ChooserTree>('GET', '/report/getRecommendTypeTree'),
  getRecommenderMap: agentEndpoint<{ allMap?: RecommenderMap | null }>('GET', '/report/getAllRecommendType'),

  getEstateRule: vrzEndpoint<{ enablePickSaler?: boolean } | null>('GET', `${rep}/agent/v1/estate-rule-conf`),
  getConsultants: agentEndpoint<VrzPage<SaleInfo & { avatar?: string }>>(
    'POST',
    `${rep}/agent/v1/estate-sales`,
  ),
  getRecommendForm: vrzEndpoint<RecommendForm | null>('POST', '/report/rep-cus-detail'),
  getDuplicates: agentEndpoint<AgentCustomerReport[]>('POST', `${rep}/report/v1/duplicate-repinfo-page`),
  recommend: vrzEndpoint<RecommendResult[] | null>('POST', '/report/v2/add-rep-agent-report'),
  /** The response has `oldFields` beside `data`. */
  getFollowForm: vrzEndpoint<CustomFieldGroup[] | null>('POST', '/report/v2/follow-rep-cus-detail'),
  saveFollow: agentEndpoint('POST', '/report/v2/add-follow-rep-cus-detail'),

  getTeams: agentEndpoint<AgentTeam[]>('POST', `${own}/team/v1/c/command-teams`),
  getStaff: agentEndpoint<PersonRow[]>('POST', `${own}/team/v1/c/team-persons`),
  getCandidates: agentEndpoint<PersonRow[]>('POST', `${own}/team/v1/c/allocation-agents`),
  getDownline: agentEndpoint<PersonRow[]>('POST', `${own}/team/v1/c/subordinates`),
  moveBrokers: agentEndpoint('POST', `${own}/team/v1/c/allocation-subordinate`),
  searchTeam: agentEndpoint<Partial<Record<'teamPersonStats' | 'selfAgentSubordinates', PersonRow[] | null>>>(
    'POST',
    `${own}/team/v1/c/get-team-person-and-offline`,
  ),

  getMyRepStat: agentEndpoint<AgentStat>('POST', `${own}/rep-stat/v1/c/my-follow`),
  getTeamRepStat: agentEndpoint<AgentStat>('POST', `${own}/rep-stat/v1/c/team-follow`),
  getMyRecruitStat: agentEndpoint<AgentStat>('POST', `${own}/recruit-stat/v1/c/my-recruit`),
  getTeamRecruitStat: agentEndpoint<AgentStat>('POST', `${own}/recruit-stat/v1/c/team-recruit`),
}
