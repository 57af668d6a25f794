import { showToast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { crmApi } from '@/qvapp-vrz/util/api/crm'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { CustomerTagGroup, TreeNode } from '@/qvapp-vrz/util/api/records'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import { annotateTagTree } from '@/qvapp-vrz/util/customerTags'
import { isClientFailure } from '@/qvapp-vrz/util/request'
import { getCurrentIdsSync, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { buildVisitForm, type VisitFieldConfig, visitFollowType } from '../../util/fields'
import type { DeskQuery } from '../../util/routes'
import { findPhoneRecord } from '../../util/visitRequests'
import {
  applyDetail,
  applyPhoneRecord,
  applyProposal,
  applyRepeatVisit,
  applyReport,
  applyReportAgent,
  newVisitState,
  type VisitState,
} from './visitState'

const filled = <T extends object>(data?: T | null) => (data && Object.keys(data).length ? data : undefined)
const listOf = (data: any) => (Array.isArray(data) ? data : (data?.list ?? []))
const ignore = (error: unknown) => void console.warn('visit form', error)

function isGone(failure: any) {
  if (isClientFailure(failure)) return false
  // The card asks for a new consultant; the refusal's own toast would only confuse.
  showToast('')
  return true
}

/** Returns the step that drops a consultant who has left. Each account is asked for once. */
function accountCheck(state: VisitState) {
  const hasLeft = new Map<string, Promise<boolean>>()
  return async () => {
    const uid = state.saleInfo.id
    if (!uid) return
    if (!hasLeft.has(uid))
      hasLeft.set(
        uid,
        visitApi.getAppUserUid({ uid }).then(() => false, isGone),
      )
    if (await hasLeft.get(uid)) state.saleInfo = { leave: true, id: '', name: '', phone: '', avatar: '' }
  }
}

/** The report of the query, or else the phone's valid one; none for a visit declared natural. */
async function fetchReports({ repId, codeRepID, isNatural, registerMode, phone }: DeskQuery) {
  if (registerMode === 'qddk' || (repId && !isNatural))
    return { report: filled((await visitApi.postAgentRepRecord({ repId: codeRepID || repId })).data) }
  if (isNatural) return {}
  const valid = await visitApi
    .getReportValidRep({ estateId: getCurrentIdsSync().estateId, repPhone: phone })
    .catch(ignore)
  return { validReport: filled(valid?.data) }
}

async function loadVisitor(state: VisitState, checkAccount: () => Promise<void>) {
  const { options } = state
  const { pageType, phone, visitId } = options
  if (pageType === 'edit' && !options.isNatural)
    options.repId ||= storage.get<string>('tempRepId') || undefined
  const isDetail = pageType === 'detail'
  const [detail, record, reports] = await Promise.all([
    pageType === 'create'
      ? undefined
      : visitApi.getCrmVisitDetail({ visitId }).then(({ data }) => filled(data)),
    isDetail ? undefined : findPhoneRecord(phone, options.repId, visitId),
    isDetail ? undefined : fetchReports(options),
  ])
  const { report, validReport } = reports ?? {}
  if (detail) {
    applyDetail(state, detail)
    state.userOppId = record?.oppId
  } else if (pageType !== 'create') {
    return false
  } else if (record) {
    applyPhoneRecord(state, record, !!report)
    const [repeat] = await Promise.all([
      options.reVisit === '1' ? visitApi.getVisitDetailByPhone({ phone, repId: options.repId }) : undefined,
      checkAccount(),
    ])
    if (repeat?.data) applyRepeatVisit(state, repeat.data, !!report)
  }
  if (report) applyReport(state, report)
  if (validReport) applyReportAgent(state, validReport)
  return true
}

async function loadProposal(state: VisitState, checkAccount: () => Promise<void>) {
  const { repId = '', phone = '', saleId: selectSaleId = '', visitId = '', pageType } = state.options
  if (pageType === 'detail') return
  const proposal = filled(
    (await visitApi.fetchDefaultSaleApi({ repId, phone, selectSaleId, visitId }).catch(ignore))?.data,
  )
  if (proposal) applyProposal(state, proposal)
  await checkAccount()
}

async function currentTags({ options, form, qddkSelectTags }: VisitState): Promise<CustomerTagGroup[]> {
  const { registerMode, pageType, visitId } = options
  if (registerMode === 'sddj' || registerMode === 'zzdj')
    return listOf((await customerCenterApi.getCusTagInfo({ cusId: form.cusId, visitId })).data)
  return (pageType === 'create' && registerMode === 'qddk' ? qddkSelectTags : form.tagList) ?? []
}

/** Requests go out together where they can, but are applied in a fixed order. Undefined: no such visit. */
export async function loadVisit(query: DeskQuery) {
  const { opId, estateId } = getCurrentIdsSync()
  const trees = Promise.all([
    crmApi.getKnowWayList({ tenantId: getSessionUser().tenantId, estateId, status: 1 }).catch(ignore),
    crmApi.getTagTree({ opId, estateId, tagTypes: [1, 2] }),
  ])
  const state = newVisitState(query)
  const checkAccount = accountCheck(state)
  if (!(await loadVisitor(state, checkAccount))) return

  const { form, options } = state
  const { phone, repId, visitId = '', oppId = '', pageType } = options
  const [fields, selectedTags, [knowWays, tagTree]] = await Promise.all([
    customerCenterApi.getSignField({ phone, followType: visitFollowType, repId, visitId, oppId }),
    currentTags(state),
    trees,
    loadProposal(state, checkAccount),
  ])
  const config: VisitFieldConfig = fields.data ?? {}
  form.tag = form.tagList
  form.phone ||= phone
  const groups = buildVisitForm(config, {
    followType: visitFollowType,
    pageType,
    form,
    source: state.source,
    knowWayList: listOf(knowWays?.data) as TreeNode[],
    tagList: annotateTagTree(selectedTags, listOf(tagTree.data)),
    selectedTags,
  })
  return { state, groups, dealStatus: config.dealStatus }
}

const CUS_STATUS: Record<string, { desc: string; colorColde: string; houseState: number } | undefined> = {
  40: { desc: '认筹', colorColde: 'var(--warn)', houseState: 10 },
  50: { desc: '认购', colorColde: 'var(--accent)', houseState: 8 },
  60: { desc: '签约', colorColde: 'var(--bad)', houseState: 9 },
}

/** The mark of a customer with a deal, in the project's colour for that state. */
export async function loadDealMark(dealStatus?: number) {
  const entry = CUS_STATUS[String(dealStatus)]
  if (!entry) return
  const setting = await customerCenterApi
    .getSystemSetting({ estateId: getCurrentIdsSync().estateId })
    .catch(error => console.warn('获取房源状态颜色配置失败', error))
  const colours: { houseState?: number; colorCode?: string }[] = setting?.data?.houseColorConfig ?? []
  const colorCode = colours.find(one => Number(one.houseState) === entry.houseState)?.colorCode
  return { stateDesc: entry.desc, colorColde: colorCode || entry.colorColde }
}
