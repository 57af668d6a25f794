/** Visits, consultants on duty, agents' reports and brokers. */
import { listOf } from '@/qv-base/http/dataOf'
import { baseVisitApi } from '@/vorenza/qv-base/api/baseVisit'
import { type VrzPage, vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { CustomerTagGroup, Id, TreeNode } from './records'
import type {
  AgentReportCheck,
  AgentReportRecord,
  ChannelReportItem,
  ConsultantRow,
  ConsultantTeam,
  VisitDetail,
  VisitListItem,
  VisitPhoneRecord,
} from './visitRecords'

/**
 * `vazavivCrm` is shortened to `crm` here; `basic` and `rep` keep their names. Paths below that
 * start with none of these, such as '/crm/v3/get-agent-rep-record', go out without a service
 * prefix.
 */
const { vazavivCrm: crm, basic, rep } = vrzServicePrefixes
/**
 * No version is included, because the paths below add their own: `/v1`, `/v2`, `/v3`, or none, as
 * in `/hidden-number`.
 */
const visit = `${crm}/crm/visit`
/**
 * Serves the lists and checks of consultants. `getCrmVisitSignList` isn't among them: its path is
 * `/v1/sign` under `visit`.
 */
const sign = `${crm}/crm/sign`

/**
 * `baseVisitApi` is spread first, so a member below replaces an inherited one of the same name;
 * spreading it last would reverse that. Several generations of one request stand side by side and
 * aren't interchangeable: `getVisitList` and `getVisitListV2` use GET, while `getVisitListV3` uses
 * POST and is the one that `runningVisits` calls. Moving a caller to another generation can
 * therefore change the method as well as the path.
 */
export const visitApi = {
  ...baseVisitApi,
  getCrmVisitRule: vrzEndpoint<{ hasSureRecep?: boolean; registerSet?: any }>('GET', `${visit}/v1/rule`),
  getCrmVisitPhone: vrzEndpoint<VisitPhoneRecord | null>('GET', `${visit}/v1/phone`),
  getHiddenNumber: vrzEndpoint<{ crmCusVisitPhoneVo?: VisitPhoneRecord | null } | null>(
    'GET',
    `${visit}/hidden-number`,
  ),
  getCrmVisitDetail: vrzEndpoint<VisitDetail | null>('GET', `${visit}/v1/detail`),
  postCrmVisitAdd: vrzEndpoint<{ visitId?: string; visitTime?: string } | null>('POST', `${visit}/v1/visit`),
  visitCountScenarios: vrzEndpoint('GET', `${visit}/v1/visit-count-scenarios`),
  visitCountScenariosV3: vrzEndpoint<{ totalMap?: Record<string, number> | null } | null>(
    'POST',
    `${visit}/v3/visit-count-scenarios`,
  ),
  getVisitList: vrzEndpoint('GET', `${visit}/v1/visit`),
  getVisitListV2: vrzEndpoint('GET', `${visit}/v2/visit`),
  getVisitListV3: vrzEndpoint<VrzPage<VisitListItem> | null>('POST', `${visit}/v3/visit`),
  // Written out by hand because the paging goes into the address while `filter` alone is the
  // payload: page 2 of 20 rows requests `/v1/sign?pageNo=2&pageSize=20`. Only these two paging
  // fields are read, so anything else in the second argument is dropped. Both have to be set,
  // since an undefined one would be written into the address as the text "undefined".
  getCrmVisitSignList: (filter: object, { pageNo, pageSize }: { pageNo: number; pageSize: number }) =>
    vrzRequest(`${visit}/v1/sign?pageNo=${pageNo}&pageSize=${pageSize}`, 'POST', filter),
  getVisitDetailByPhone: vrzEndpoint<VisitDetail | null>('GET', `${visit}/detail-by-phone`),
  postVisitEstateSignCode: vrzEndpoint<string>('POST', `${visit}/v2/estate-sign-code`),
  postVisitSaleReception: vrzEndpoint<VisitListItem | null>('POST', `${visit}/v1/sale/reception`),
  postVisitSaleComplete: vrzEndpoint('POST', `${visit}/v1/sale/complete`),
  getVisitFollowInfo: vrzEndpoint('GET', `${visit}/follow-info`),
  postVisitSendMsg: vrzEndpoint('POST', `${visit}/send-msg`),
  getVisitSelfRegisCount: vrzEndpoint<number>('GET', `${visit}/v1/get-visit-self-regis-count`),
  getVisitSetting: vrzEndpoint<{ autoTurnFlag?: boolean } | null>('GET', `${visit}/v1/visit-settting`),
  getChannelSourceTree: vrzEndpoint<TreeNode[]>('GET', `${basic}/channel/v1/channelTree`),
  getTagTree: vrzEndpoint<CustomerTagGroup[]>('GET', `${basic}/tag/v1/tag-tree`, { isReject: false }),

  getVisitSaleList: vrzEndpoint<{ team?: ConsultantTeam[] | null; userSet?: ConsultantRow[] | null } | null>(
    'GET',
    `${sign}/estate-enable-users`,
  ),
  getEstateUnenableUsers: vrzEndpoint<ConsultantRow[] | null>('GET', `${sign}/estate-unenable-users`),
  getSaleSigns: vrzEndpoint<{ teams?: ConsultantTeam[] | null; users?: ConsultantRow[] | null } | null>(
    'POST',
    `${sign}/c/sale-signs`,
  ),
  checkSaleValid: vrzEndpoint<Partial<ConsultantRow> | null>('GET', `${sign}/visit/check-sale-valid`),
  getDefaultSale: vrzEndpoint('GET', `${visit}/v1/default-sale`),
  fetchJudgeSaleShowTypeApi: vrzEndpoint('GET', `${sign}/v1/judge-sale-showtype`),
  fetchTeamVisitSalesApi: vrzEndpoint<Partial<
    Record<'enableTeams' | 'unableTeams', ConsultantTeam[] | null>
  > | null>('POST', `${sign}/v1/team-visit-sales`),
  fetchTileVisitSalesApi: vrzEndpoint<Partial<
    Record<'enableSales' | 'unableSales', ConsultantRow[] | null>
  > | null>('POST', `${sign}/v1/tile-visit-sales`),
  fetchDefaultSaleApi: vrzEndpoint('POST', `${visit}/v2/default-sale`),
  fetchCheckSaleValidApi: vrzEndpoint<Partial<ConsultantRow> | null>(
    'POST',
    `${sign}/v2/visit/check-sale-valid`,
  ),
  // The id is part of the path, so it is encoded to remain one segment: "a/b" becomes "a%2Fb"
  // instead of adding a level. `params` is also passed on whole, which hands over the same `uid`,
  // unencoded, as a request parameter.
  getAppUserUid: (params: { uid: Id }) =>
    vrzRequest(`${basic}/api/app/user/${encodeURIComponent(params.uid)}`, 'GET', params),

  getAgentRepRecord: vrzEndpoint('POST', '/crm/v3/get-agent-rep-record'),
  /** The desk's scan asks the older version. */
  getAgentRepRecordV2: vrzEndpoint<AgentReportCheck | null>('POST', '/crm/v2/get-agent-rep-record'),
  /** Customers whose number contains the given digits. Pages count from 0. */
  getSimilarCustomers: vrzEndpoint('POST', `${crm}/crm/customer/v1/similar`),
  postAgentRepRecord: vrzEndpoint('POST', `${rep}/report/c/agent-rep-record`),
  getReportValidRep: vrzEndpoint<AgentReportRecord | null>('GET', `${rep}/report/c/valid-rep`),
  fetchRepInfoToAgentApi: vrzEndpoint<VrzPage<ChannelReportItem> | null>(
    'POST',
    '/report/get-rep-info-to-agent',
  ),
  getMyBrokerList: vrzEndpoint('POST', `${rep}/agent-sale-ref/self-agent`),
  getAgentRepRecordPage: vrzEndpoint('POST', `${rep}/agent-sale-ref/c/sale-recruit-agent-rep-page`),
  getRecruitCount: vrzEndpoint<number | null>('GET', `${rep}/agent-sale-ref/recruit-count`),
  getRecruitCountV2: vrzEndpoint<{ recruitAgentCount?: number; recruitAgentRepCount?: number }>(
    'GET',
    `${rep}/agent-sale-ref/v2/recruit-count`,
  ),
  getQrInvitation: vrzEndpoint<string>('GET', '/api/v3/qr/invitation', { isShowLoading: true }),
  saveBg: vrzEndpoint('POST', `${rep}/agent-sale-ref/background`),
  getBg: vrzEndpoint<{ url?: string }>('GET', `${rep}/agent-sale-ref/background`),
  getWxxBg: vrzEndpoint('GET', `${rep}/agent/v1/reg-resource`),
}

/** The consultant's receptions that have not ended, the newest first. */
export async function runningVisits(pageSize: number) {
  // Just the first page is asked for, so `pageSize` is also the upper limit of what the caller
  // gets: with 5, a sixth reception isn't fetched. Pages count from 1 here, unlike in
  // `getSimilarCustomers`. `status` is a list of texts, not a number.
  const query = { registerAway: '', status: ['2'], mark: 1, pageNo: 1, pageSize }
  // The outer `data` is the response's page, which may be null, and the inner one holds its rows;
  // `?.` turns a null page into undefined before `listOf` gets it. The rows aren't sorted here, so
  // their order is the server's. A rejected request isn't caught and reaches the caller.
  return listOf((await visitApi.getVisitListV3(query)).data?.data)
}
