/** Customers, clues, tags, assignment and stages. */
import { vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { CustomerDetail, CustomerTag, CustomerTagGroup, Id, TreeNode } from './records'

export interface SaleChoice {
  saleId: string
  saleName: string
}

interface AssignRequest {
  /** Left out of a batch assignment. */
  assignWay?: '管理员分配' | '公客池抢客'
  estateId: string
  fastDistribution: 0
  oppIds: Id[]
  sales: SaleChoice[]
  hasRobCustomer?: 1
}

export interface ClueAssignRequest {
  estateId: string
  estateClueIds: Id[]
  saleIds: string[]
}

interface StageChangeRequest {
  estateId?: string
  oppIds: Id[]
  cusStage: number
  recyclingType: '手动移入' | '垃圾箱恢复'
  backReasonDetail?: string
}

type DealKey = { oppId: Id; estateId: Id }

const { vazavivCrm: crm, basic, clue, statistics } = vrzServicePrefixes
const app = `${crm}/crm/customer-center/app`
const common = `${crm}/crm/customer-center/common`
const resolves = { isReject: false }
const resolvesWithLoading = { isReject: false, isShowLoading: true }
const segment = (value: Id) => encodeURIComponent(value)

const sharedMembers = {
  getCrmUserDetails: vrzEndpoint<CustomerDetail>('POST', '/crm/v3/userDetails', resolves),
  customerFind: vrzEndpoint('POST', `${app}/v1/customer/find`, resolves),
  wholeFind: vrzEndpoint('POST', `${app}/v1/whole/find`, resolves),
  publicFind: vrzEndpoint('POST', `${app}/v1/public/find`, resolves),
  manageFind: vrzEndpoint('POST', `${app}/v1/manage-find`, resolves),
  /** `data` is empty when no customer has the number. */
  checkPhone: (phone: string) =>
    vrzRequest<CustomerDetail | null>(`${app}/v1/simple-detail/query/${segment(phone)}`, 'GET', {}, false),
  editCustomer: vrzEndpoint('PUT', `${crm}/crm/customer/v1/edit`),
  addFollower: vrzEndpoint('POST', `${crm}/crm/com/v1/add-follower`, resolves),
  queryCrmFollowHistory: vrzEndpoint('GET', `${common}/v1/followHistory`, resolves),
  followHistory: vrzEndpoint('GET', `${common}/v2/followHistory`, resolves),
  queryCrmTrajectory: vrzEndpoint('GET', `${common}/v1/trajectory`, resolves),
  dealHistory: vrzEndpoint('GET', `${common}/v1/dealHistory`, resolves),
  getLocus: vrzEndpoint('GET', `${crm}/locus/v1/locus`),
  getLocusV2: vrzEndpoint('POST', `${crm}/locus/v2/locus`),
  getIntentLevels: vrzEndpoint('GET', `${crm}/crm/field/v1/get-intent-levels`),
  getAddCusBtnState: vrzEndpoint<boolean>('GET', `${crm}/crm/salesetting/v1/add-cus-btn-state`),
  getKnowWayDetail: vrzEndpoint('GET', `${basic}/api/know-way/list-by-tenant`),
  getKnowWayList: vrzEndpoint<TreeNode[]>('GET', `${basic}/api/know-way/tree-wrapper`),
  getScenes: vrzEndpoint('GET', `${app}/scenes`),
  visitWork: vrzEndpoint('GET', `${crm}/visit-work`, resolves),

  getTagTree: vrzEndpoint<CustomerTagGroup[]>('GET', `${basic}/tag/v1/tag-tree`, resolves),
  bindTag: vrzEndpoint<void, { cusId: Id; tags: CustomerTag[] }>('POST', `${app}/v1/new/bind-tag`, resolves),
  saveTagByCrm: vrzEndpoint('POST', `${common}/v1/bind/tag`, resolves),
  saveTagTree: vrzEndpoint('POST', `${clue}/clue-link/v1/batch-tag`, resolves),
  assign: vrzEndpoint<void, AssignRequest>('POST', `${app}/v1/assign`, resolves),
  batchAssign: vrzEndpoint<void, AssignRequest>('POST', `${app}/v2/client-batch-assign`, resolves),
  robGuest: vrzEndpoint<void, AssignRequest>('POST', `${crm}/crm/com/v1/assign`, resolves),
  changePhase: vrzEndpoint('POST', `${crm}/crm/com/v1/change-phase`, resolves),
  changePhaseUser: vrzEndpoint<void, StageChangeRequest>('POST', `${app}/v1/change-phase`, resolves),

  clueLinkDetail: vrzEndpoint('GET', `${clue}/clue-link/v1/detail`, resolves),
  getClueLink: vrzEndpoint('POST', '/crm/v3/cus-list', resolves),
  editClueLink: vrzEndpoint('POST', `${clue}/clue-link/v1/edit`, resolves),
  searchClienteleByClues: vrzEndpoint('POST', `${clue}/clue-link/v2/page-query`, resolves),
  circulationPath: vrzEndpoint('POST', `${clue}/clue/detail/v1/circulation/path`, resolves),
  getTouchList: vrzEndpoint('POST', `${clue}/clue-link/v1/page-query-cus`, resolves),
  getSelectTag: vrzEndpoint<CustomerTag[]>('GET', `${clue}/clue/tag/v1/tags`, resolves),
  sourceTrajectory: vrzEndpoint('GET', `${clue}/clue/detail/v1/source/trajectory`, resolves),
  crmEstateInfo: vrzEndpoint('POST', `${statistics}/cdp/v1/crm-estate-info`, resolves),
  interactiveRecord: vrzEndpoint('POST', `${statistics}/cdp/v1/interactive-record`, resolves),
  eventList: vrzEndpoint('POST', '/crm/v3/event-list', resolves),
  eventDetail: vrzEndpoint('POST', '/crm/v3/event-detail', resolves),
  estateClueTransformCus: vrzEndpoint(
    'POST',
    `${crm}/estate-clue/v1/estate-clue-transform-cus`,
    resolvesWithLoading,
  ),

  getParams: vrzEndpoint<{ estateId?: string }, { q: string }>('GET', '/api/v3/qr/get-common'),
  saleSign: vrzEndpoint('POST', `${crm}/crm/sign/c/sale-sign`),
  getSaleSignDetail: vrzEndpoint('GET', `${crm}/crm/sign/c/sale-sign-detail`),
  getChannel: (oppId: Id) =>
    vrzRequest<{ key: string; value: string }[]>('/report/rep-detail', 'GET', { oppId }),
  getTransactionInfo: (params: { oppId: Id }) =>
    vrzRequest(`${common}/v1/signing-message/${segment(params.oppId)}`, 'POST', params),
  getTransactionAndPaymentInfo: ({ oppId, estateId }: DealKey) =>
    vrzRequest(`${common}/v2/signing-message/${segment(oppId)}/${segment(estateId)}`),
  getSearchCustomerTotal: vrzEndpoint<Record<string, number> | null>('POST', '/crm/getSearchCustomerTotal'),
  transformCustomers: vrzEndpoint('POST', '/api/v3/transformCustomers'),
}

export const crmApi = {
  ...sharedMembers,
  estateClueDetail: vrzEndpoint('GET', `${crm}/estate-clue/v1/detail`, resolvesWithLoading),
  estateClueModify: vrzEndpoint('POST', `${crm}/estate-clue/v1/estate-clue-modify`, resolvesWithLoading),
  estateClueForm: vrzEndpoint('GET', `${crm}/estate-clue/v1/clue-form`, resolvesWithLoading),
  submitEstateClueForm: vrzEndpoint('POST', `${crm}/estate-clue/v1/clue-form-save`, resolvesWithLoading),
}

/** The marketing pages and the reception desk use the first version of two addresses. */
export const marketingCrmApi = {
  ...sharedMembers,
  followHistory: sharedMembers.queryCrmFollowHistory,
  batchAssign: vrzEndpoint<void, AssignRequest>('POST', `${app}/v1/batch-assign`, resolves),
}

export const customerCrmApi = {
  ...sharedMembers,
  batchAssignClue: vrzEndpoint<void, ClueAssignRequest>(
    'POST',
    `${crm}/estate-clue/v1/client-batch-assign`,
    resolves,
  ),
  estateClueLocus: vrzEndpoint('POST', `${crm}/estate-clue/v1/group-locus`, resolves),
  getPreInfo: ({ oppId, estateId }: DealKey) =>
    vrzRequest(`${common}/v1/pre-message/${segment(oppId)}/${segment(estateId)}`),
}
