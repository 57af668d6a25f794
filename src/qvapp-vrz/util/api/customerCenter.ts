/** The customer centre: lists, forms, permits, joint groups, overdue rules, the desk's visits and deals. */
import { vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import { dealApplyRequests } from './dealApply'
import type { ManageListPage } from './manageList'
import type { CustomerCard, Id, JointGroup, TreeNode } from './records'

type Permit = { enableFlag?: boolean } | null

export interface ClientBtnPermit {
  hiddenCompletePermit?: Permit
  globalSearchPermit?: Permit
  /** Consultants may open locked, subscribed and signed houses. */
  houseDetailPermit?: Permit
  expansionCusEntryPermit?: Permit
  callCusEntryPermit?: Permit
  multiphonePermit?: { enableFlag?: boolean; deleteEnableFlag?: boolean } | null
  cusTypePermit?: { personalCusEnable?: boolean; enterpriseCusEnable?: boolean } | null
}

export interface SimpleCustomerInfo {
  oppId?: Id
  cusName?: string
  cusPhone?: string
  cardNo?: string
}

export interface BackReasonLog {
  saleName?: string
  salePhone?: string
  backTime?: string
  backCount?: number
  prodName?: string
  backReason?: string
  backReasonDetail?: string
}

export interface ExemptionReasonLog {
  opTime?: string
  prodName?: string
  exemptionLateExplain?: string
}

type OppKey = { oppId: Id }
type EstateKey = { estateId: Id }
type PhoneCompletion = { cusId: Id; oppId: Id; estateId: Id; phone: string }

const { vazavivCrm: crm, rep } = vrzServicePrefixes
const app = `${crm}/crm/customer-center/app/v1`
const visit = `${crm}/crm/visit`
const list = (path: string) => vrzEndpoint<ManageListPage>('POST', `${app}/${path}`)

export const customerCenterApi = {
  saleCus: list('sale/customer'),
  saleCusV1: list('sale/customer-search'),
  saleGlobalCount: vrzEndpoint<Record<string, number> | null>('POST', `${app}/sale/global-count`),
  expiredCus: list('expired-cus'),
  followCus: list('follow-cus'),
  waitExpiredCus: list('sale/wait-expired-cus'),
  manageExpiredCus: list('manage/expired-cus'),
  manageWaitExpiredCus: list('manage/wait-expired-cus'),
  overdueExemption: list('manage/overdue-exemption'),
  fetchStatisticsCustomersApi: list('statistics-customers'),
  fetchCustomerSingleInfoApi: (oppId: Id, cusId: Id) =>
    vrzRequest<CustomerCard>(`${app}/single-info`, 'GET', { oppId, cusId }),
  globalSearchCus: vrzEndpoint('GET', `${app}/global-search-cus`),
  getClientBatchAssignOppIds: vrzEndpoint<Id[]>('POST', `${app}/client-batch-assign-opp-ids`),
  getClientBatchAssignClueids: vrzEndpoint<Id[]>(
    'POST',
    `${crm}/estate-clue/v1/client-batch-assign-clue-ids`,
  ),
  getFiltCusFields: vrzEndpoint<TreeNode[], EstateKey>('GET', `${crm}/crm/field/v1/get-filt-cus-fields`),

  getCusList: vrzEndpoint('GET', `${app}/manage-count`),
  expiredCusCount: vrzEndpoint('POST', `${app}/expired-cus-count`),
  manageExpiredCusCount: vrzEndpoint('POST', `${app}/manage/expired-cus-count`),
  getCusStageTypeCountXsjl: vrzEndpoint('POST', `${app}/cus-stage-type-count`),
  getEstateClueCount: vrzEndpoint<any, EstateKey>('GET', `${crm}/estate-clue/v1/estate-clue-count`),
  crmGetAgendaNum: vrzEndpoint('POST', '/crm/v3/getAgendaNum'),
  getFlowCus: vrzEndpoint<any, EstateKey>('GET', `${visit}/v1/flow-cus`),

  getClientBtnPermit: vrzEndpoint<ClientBtnPermit, EstateKey>('GET', `${app}/client-btn-permit`),
  getApplyBtnState: vrzEndpoint<boolean, EstateKey>('GET', `${app}/apply-btn-state`),
  getJointBtnPermissions: vrzEndpoint<boolean>('GET', `${app}/joint-btn-permissions`),
  getPublicCusPermit: vrzEndpoint<boolean>('GET', `${app}/public-cus-permit`),
  getManuallyMollow: vrzEndpoint('GET', `${crm}/crm/salesetting/v1/get-manually-follow`),
  getSystemSetting: vrzEndpoint('GET', `${crm}/crm/system-setting`, { isShowLoading: true }),
  /** The response holds a secret: keep it out of routes and logs. */
  getClientAccesstoken: vrzEndpoint('GET', `${app}/client-access-token`),

  getCusDetail: vrzEndpoint('GET', '/crm/v2/get-cus-detail'),
  getEnterpriseDetail: vrzEndpoint('GET', `${app}/enterprise-detail`),
  saveCus: vrzEndpoint<OppKey>('POST', '/crm/v3/save-cus'),
  getFollowupDetail: vrzEndpoint('GET', '/crm/v2/get-follow-detail'),
  saveFollow: vrzEndpoint('POST', '/crm/v3/save-follow'),
  getSignField: vrzEndpoint('GET', `${crm}/crm/field/v1/get-c-fields`),
  checkCusMutilEstate: vrzEndpoint<boolean, OppKey>('GET', `${app}/check-mutil-estate`),
  getSimpleCustomerInfo: vrzEndpoint<SimpleCustomerInfo | null, EstateKey & { cardNo: string }>(
    'GET',
    `${app}/simple-customer-info`,
  ),
  findHiddenPhone: vrzEndpoint<boolean, PhoneCompletion>('POST', `${app}/find-hidden-phone`),
  completePhone: vrzEndpoint<void, PhoneCompletion>('POST', `${app}/complete-phone`),
  getCusOppOfPhone: vrzEndpoint('GET', `${app}/cus-opp-of-phone`),
  exists: vrzEndpoint('POST', `${crm}/crm/customer/v1/exists`),
  duplicate: vrzEndpoint('POST', `${crm}/crm/customer/v1/duplicate`),

  oppTopping: vrzEndpoint<void, OppKey>('POST', `${app}/opp-topping`),
  cancelOppTopping: vrzEndpoint<void, OppKey>('POST', `${app}/cancel-opp-topping`),
  addFollowSuggestion: vrzEndpoint<void, OppKey & { suggestionContent: string }>(
    'POST',
    `${app}/add-follow-suggestion`,
  ),
  updateOverdueExemption: vrzEndpoint<void, { oppIds: Id[]; exemptionLateExplain: string }>(
    'POST',
    `${app}/overdue-exemption`,
  ),
  cancelOverdueExemption: vrzEndpoint<void, { oppIds: Id[] }>('POST', `${app}/cancel-overdue-exemption`),
  exemptionReasonLog: vrzEndpoint<ExemptionReasonLog, OppKey>('GET', `${app}/exemption-reason-log`),
  backReasonLog: vrzEndpoint<BackReasonLog, OppKey>('GET', `${app}/back-reason-log`),

  getGroup: vrzEndpoint<JointGroup | null, OppKey>('GET', `${crm}/crm/joint/group/get`),
  addGroup: vrzEndpoint('POST', `${crm}/crm/joint/group/add`),
  removeGroup: vrzEndpoint('POST', `${crm}/crm/joint/group/remove`),
  getUngroupPage: vrzEndpoint('POST', `${crm}/crm/joint/ungroup/page`),
  addRefCus: vrzEndpoint('POST', `${crm}/crm/customer/v1/ref-cus`),
  delRefCus: vrzEndpoint('POST', `${crm}/crm/customer/v1/del/ref-cus`),

  getHasSureRecep: vrzEndpoint<boolean>('GET', `${app}/get-has-sure-recep`),
  syncRecordStatus: vrzEndpoint('POST', `${app}/sync-record-status`),
  batchSyncRecordStatus: vrzEndpoint('POST', `${app}/batch-sync-record-status`),
  visitComplete: vrzEndpoint('POST', `${app}/visit/complete`),
  visitBatchComplete: vrzEndpoint('POST', `${app}/visit/batch-complete`),
  visitFollow: vrzEndpoint('POST', `${app}/visit/follow`),
  visitTime: vrzEndpoint('GET', `${app}/visit/visit-time`),
  visitRecordList: vrzEndpoint('GET', `${app}/visit/record-list`),
  getCusTagInfo: vrzEndpoint('GET', `${app}/visit/tag-info`),
  getTags: vrzEndpoint('GET', `${visit}/v1/get-tags`),
  sendOpenVoiceCardFailedMsg: vrzEndpoint('POST', `${visit}/send-open-voice-card-failed-msg`),
  sendUploadVoiceRecordMsg: vrzEndpoint('POST', `${visit}/send-upload-voice-record-msg`),
  getReplaceVisitInfo: vrzEndpoint<string>('GET', `${visit}/pdf/v1/replace-visit-info`),
  svcServiceOfPhone: vrzEndpoint('GET', `${visit}/v1/svc-service-of-phone`),
  postCrmVisitBeingAdd: vrzEndpoint('POST', `${visit}/v1/visit/transient`, { isReject: false }),
  postCrmVisitBeingUpdate: vrzEndpoint('PUT', `${visit}/v1/visit/transient`, { isReject: false }),
  delVisitById: (params: { visitId: Id }) =>
    vrzRequest(`${visit}/v1/del-visit-by-id?visitId=${encodeURIComponent(params.visitId)}`, 'DELETE', params),

  ...dealApplyRequests,
}

/** The agents' reports of a phone that wait for the desk. Pages count from 0. */
export const fetchRepInfoByPhone = (params: object) =>
  vrzRequest(`${rep}/report/v1/rep-info-phone`, 'POST', { ...params, searchRule: { repShowStatus: 1 } })

/** Customers on file to whom a masked number may belong. */
export const fetchHiddenPhones = vrzEndpoint<any[]>('GET', `${crm}/crm/customer/v1/hidden-phones`)
