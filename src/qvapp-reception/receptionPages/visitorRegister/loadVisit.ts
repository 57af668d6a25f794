import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { dataOf } from '@/qv-base/http/dataOf'
import type { HttpAnswer } from '@/qv-base/http/http'
import { crmApi } from '@/qvapp-vrz/util/api/crm'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { TreeNode } from '@/qvapp-vrz/util/api/records'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import { addTags, annotateTagTree } from '@/qvapp-vrz/util/customerTags'
import { visitorName } from '@/qvapp-vrz/util/visitStatus'
import { isClientFailure } from '@/vorenza/qv-base/http/request'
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
  idOf,
  newVisitState,
  type VisitState,
} from './visitState'

const filled = <T extends object>(data?: T | null) => (data && Object.keys(data).length ? data : undefined)
const rowsOf = (data: any) => (Array.isArray(data) ? data : (data?.list ?? []))
const ignore = (error: unknown) => void reportError('visit form', error)

function isGone(failure: any) {
  if (isClientFailure(failure)) return false
  // The card asks for a new consultant; the refusal's own toast would only confuse.
  showToast('')
  return true
}

/** Finds consultants who have left. Each account is requested once. */
function accountCheck(state: VisitState) {
  const requests = new Map<string, Promise<boolean>>()
  function hasLeft(uid = '') {
    if (uid && !requests.has(uid))
      requests.set(
        uid,
        visitApi.getAppUserUid({ uid }).then(() => false, isGone),
      )
    return requests.get(uid)
  }
  return {
    hasLeft,
    async dropIfLeft() {
      if (await hasLeft(state.saleInfo.id))
        state.saleInfo = { leave: true, id: '', name: '', phone: '', avatar: '' }
    },
  }
}

type Accounts = ReturnType<typeof accountCheck>

/** The server's refusal counts as "nothing known", so that it can't keep a visitor from being registered. */
function unlessRefused(failure: Partial<HttpAnswer>): undefined {
  if (isClientFailure(failure)) throw failure
  ignore(failure)
}

/** The report of the query, or else the phone's valid one; none for a visit declared natural. */
async function fetchReports({ repId, codeRepID, isNatural, registerMode, phone }: DeskQuery) {
  const reportId = codeRepID || repId
  if (reportId && (registerMode === 'qddk' || !isNatural)) {
    const answer = await visitApi.postAgentRepRecord({ repId: reportId }).catch(unlessRefused)
    return { report: filled(answer?.data) }
  }
  if (isNatural) return {}
  const valid = await visitApi
    .getReportValidRep({ estateId: getCurrentIdsSync().estateId, repPhone: phone })
    .catch(ignore)
  return { validReport: filled(valid?.data) }
}

/** What the last visit adds is optional, so the desk isn't told of a refusal. */
const fetchLastVisit = ({ phone, repId }: DeskQuery) =>
  visitApi.getVisitDetailByPhone({ phone, repId }).catch(failure => {
    unlessRefused(failure)
    showToast('')
  })

function fetchVisitor(options: DeskQuery) {
  const { pageType, phone, repId, visitId } = options
  const isDetail = pageType === 'detail'
  const isCreate = pageType === 'create'
  const record = isDetail ? undefined : findPhoneRecord(phone, repId, visitId)
  return Promise.all([
    isCreate ? undefined : visitApi.getCrmVisitDetail({ visitId }).then(({ data }) => filled(data)),
    record,
    isDetail ? undefined : fetchReports(options),
    isCreate ? record?.then(known => known && fetchLastVisit(options)) : undefined,
  ])
}

/** Resolves to false when the visit does not exist. */
async function loadVisitor(state: VisitState, accounts: Accounts) {
  const { options, form } = state
  const [detail, record, reports, known] = await fetchVisitor(options)
  const { report, validReport } = reports ?? {}
  state.lastVisitStatus = record?.status
  // A masked number's report may name somebody else than the customer whom the desk has picked.
  if (!options.sameHiddenPhoneMatch) form.cusId = known?.data?.cusId
  if (detail) {
    applyDetail(state, detail)
    state.userOppId = record?.oppId
  } else if (options.pageType !== 'create') {
    return false
  } else if (record) {
    applyPhoneRecord(state, record, !!report)
    if (options.reVisit === '1' && known?.data) applyRepeatVisit(state, known.data, !!report)
    // A report's consultant replaces one who has left, so only then is the result needed now.
    if (report || validReport) await accounts.dropIfLeft()
  }
  const storedName = form.name
  if (report) applyReport(state, report)
  if (validReport) applyReportAgent(state, validReport)
  // A known visitor keeps their name, unless it is only the placeholder.
  if (storedName && storedName !== visitorName({ phone: options.phone })) form.name = storedName
  return true
}

async function fetchProposal(options: DeskQuery, accounts: Accounts) {
  const { repId = '', phone = '', saleId: selectSaleId = '', visitId = '', pageType } = options
  if (pageType === 'detail') return
  const proposal = filled(
    (await visitApi.fetchDefaultSaleApi({ repId, phone, selectSaleId, visitId }).catch(ignore))?.data,
  )
  void accounts.hasLeft(idOf(proposal?.saleId))
  return proposal
}

function fetchFormParts({ options }: VisitState, accounts: Accounts) {
  const { phone, repId, visitId, oppId = '' } = options
  return Promise.all([
    customerCenterApi.getSignField({
      phone,
      followType: visitFollowType,
      repId,
      visitId: visitId ?? '',
      oppId,
    }),
    fetchProposal(options, accounts),
  ])
}

/** The customer's stored tags, and for an agent's code also the report's. */
async function fetchTags({ options, form, userOppId, reportedTags }: VisitState) {
  const { cusId, tagList } = form
  if (tagList) return tagList
  const answer = cusId
    ? await customerCenterApi.getCusTagInfo({ cusId, visitId: options.visitId }).catch(unlessRefused)
    : undefined
  // The report's tags alone would replace those of a known customer.
  const isUnknown = !answer && (cusId || options.oppId || userOppId)
  const isReported = options.pageType === 'create' && options.registerMode === 'qddk'
  return addTags(rowsOf(answer?.data), isReported && !isUnknown ? reportedTags : [])
}

function fetchTrees() {
  const { opId, estateId } = getCurrentIdsSync()
  return Promise.all([
    crmApi.getKnowWayList({ tenantId: getSessionUser().tenantId, estateId, status: 1 }).catch(ignore),
    // Without the tree the tag popup would be empty, and confirming it would drop the visitor's tags.
    crmApi.getTagTree({ opId, estateId, tagTypes: [1, 2] }).then(dataOf),
  ])
}

/** Requests go out together where they can, but are applied in a fixed order. Undefined: no such visit. */
export async function loadVisit(query: DeskQuery) {
  const state = newVisitState(query)
  const { form, options } = state
  const { phone, pageType } = options
  if (pageType === 'edit' && !options.isNatural)
    options.repId ||= storage.get<string>('tempRepId') || undefined
  const accounts = accountCheck(state)

  const visitor = loadVisitor(state, accounts)
  // A stored record or a repeat visit supplies ids for the form's requests; a first visit need not wait.
  const isFirstVisit = pageType === 'create' && options.reVisit !== '1'
  const [selectedTags, parts, [knowWays, tagTree]] = await Promise.all([
    visitor.then(() => fetchTags(state)),
    isFirstVisit
      ? fetchFormParts(state, accounts)
      : visitor.then(exists => (exists ? fetchFormParts(state, accounts) : undefined)),
    fetchTrees(),
  ])
  if (!parts) return
  const [fields, proposal] = parts
  // A duty reception belongs to whom the desk has chosen, never to the customer's own consultant.
  const hasDutySale = state.isShowYiwu && state.saleInfo.id
  if (idOf(proposal?.saleId) && !hasDutySale) applyProposal(state, proposal)
  if (pageType !== 'detail') await accounts.dropIfLeft()

  const config: VisitFieldConfig = fields.data ?? {}
  state.tags = selectedTags
  form.tag = form.tagList
  form.phone ||= phone
  const groups = buildVisitForm(config, {
    followType: visitFollowType,
    pageType,
    form,
    source: state.source,
    knowWayList: rowsOf(knowWays?.data) as TreeNode[],
    tagList: annotateTagTree(selectedTags, rowsOf(tagTree)),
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
    .catch(error => reportError('colours of house states', error))
  const colours: { houseState?: number; colorCode?: string }[] = setting?.data?.houseColorConfig ?? []
  const colorCode = colours.find(one => Number(one.houseState) === entry.houseState)?.colorCode
  return { stateDesc: entry.desc, colorColde: colorCode || entry.colorColde }
}
