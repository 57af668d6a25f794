import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { storage } from '@/platform/storage'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import type { HttpAnswer } from '@/qv-base/http/http'
import type { CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import { isMaskedPhone } from '@/qvapp-vrz/components/customFromItem/phoneRows'
import { crmApi } from '@/qvapp-vrz/util/api/crm'
import { customerCenterApi, fetchHiddenPhones } from '@/qvapp-vrz/util/api/customerCenter'
import type { CustomerTagGroup, TreeNode } from '@/qvapp-vrz/util/api/records'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import type { MatchingReport, VisitDetail } from '@/qvapp-vrz/util/api/visitRecords'
import { addTags, annotateTagTree } from '@/qvapp-vrz/util/customerTags'
import { visitorName } from '@/qvapp-vrz/util/visitStatus'
import { sameId } from '@/utils/ids'
import { isClientFailure } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { fetchAgentReports } from '../../composables/usePreventInterception'
import { buildVisitForm, type VisitFieldConfig, visitFollowType } from '../../util/fields'
import type { DeskQuery } from '../../util/routes'
import { findPhoneRecord } from '../../util/visitRequests'
import {
  applyDetail,
  applyPhoneRecord,
  applyPicked,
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

/** Whether the desk has to judge the report. A draft with a masked number opens without the check that tells it. */
async function fetchRuleJudgment({ phone = '', repId, ruleJudgment }: DeskQuery) {
  if (ruleJudgment || !isMaskedPhone(phone)) return ruleJudgment
  const reports = await fetchAgentReports(phone)
  return reports.find(({ reportInfo }) => sameId(reportInfo?.repId, repId))?.ruleJudgment?.toString()
}

/** The report of the query, or else the phone's valid one; none for a visit declared natural. */
async function fetchReports(options: DeskQuery) {
  const { repId, codeRepID, isNatural, registerMode, phone } = options
  const reportId = codeRepID || repId
  if (reportId && (registerMode === 'qddk' || !isNatural)) {
    const [answer, ruleJudgment] = await Promise.all([
      visitApi.postAgentRepRecord({ repId: reportId }).catch(unlessRefused),
      fetchRuleJudgment(options),
    ])
    return { report: filled(answer?.data), ruleJudgment }
  }
  if (isNatural) return {}
  const valid = await visitApi
    .getReportValidRep({ estateId: getCurrentIdsSync().estateId, repPhone: phone })
    .catch(ignore)
  return { validReport: filled(valid?.data) }
}

/** The number that leads to the customer. A masked one's report may name somebody else than the desk has picked. */
async function fetchOwnNumber({ phone, repId, codeRepID, oppId }: DeskQuery, foundOppId?: string) {
  if (!oppId || sameId(oppId, foundOppId)) return { phone, repId }
  if (!isMaskedPhone(phone)) return foundOppId ? undefined : { phone, repId }
  const { estateId } = getCurrentIdsSync()
  const { data } = await fetchHiddenPhones({ estateId, phone, repId: codeRepID || repId })
  const picked = listOf<MatchingReport>(data).find(one => sameId(one.oppId, oppId))
  return picked && { phone: picked.repPhone || picked.repPhones?.[0], repId: picked.repId }
}

/** What the customer's last visit adds is optional, so the desk isn't told of a refusal. */
const fetchLastVisit = (options: DeskQuery, foundOppId?: string) =>
  fetchOwnNumber(options, foundOppId)
    .then(number => number && visitApi.getVisitDetailByPhone(number))
    .catch(failure => {
      unlessRefused(failure)
      showToast('')
    })

/** Has the desk picked another customer than the record is about? */
const isReassigned = ({ pageType, oppId }: DeskQuery, detail?: VisitDetail) =>
  pageType === 'edit' && !!oppId && !sameId(oppId, detail?.oppId)

function fetchVisitor(options: DeskQuery) {
  const { pageType, phone, repId, visitId, oppId } = options
  const isDetail = pageType === 'detail'
  const isCreate = pageType === 'create'
  const detail = isCreate
    ? undefined
    : visitApi.getCrmVisitDetail({ visitId }).then(({ data }) => filled(data))
  const record = isDetail ? undefined : findPhoneRecord(phone, repId, visitId)
  // The report of a hidden number doesn't name the customer who was picked for it.
  const found = options.sameHiddenPhoneMatch ? undefined : record
  const lastVisit = Promise.all([found, detail]).then(([known, stored]) =>
    (isCreate && (known || oppId)) || isReassigned(options, stored)
      ? fetchLastVisit(options, known?.oppId)
      : undefined,
  )
  return Promise.all([detail, record, isDetail ? undefined : fetchReports(options), lastVisit])
}

/** Resolves to false when the visit does not exist. */
async function loadVisitor(state: VisitState, accounts: Accounts) {
  const { options, form } = state
  const [detail, record, reports, known] = await fetchVisitor(options)
  const { report, validReport, ruleJudgment } = reports ?? {}
  state.lastVisitStatus = record?.status
  const cusId = known?.data?.cusId
  const isCreate = options.pageType === 'create'
  if (detail) {
    applyDetail(state, detail)
    state.userOppId = record?.oppId
    // The desk has just picked this customer for the record. Only what was entered for a stranger comes along.
    if (isReassigned(options, detail) && !sameId(cusId, detail.cusId)) {
      Object.assign(form, { cusId, tagList: undefined })
      if (detail.cusId) applyPicked(state, sameId(record?.oppId, options.oppId) ? record : undefined)
      else state.enteredTags = detail.tagList
    }
  } else if (!isCreate) {
    return false
  } else if (record) {
    applyPhoneRecord(state, record, !!report)
    if (options.reVisit === '1' && known?.data) applyRepeatVisit(state, known.data, !!report)
    // A report's consultant replaces one who has left, so only then is the result needed now.
    if (report || validReport) await accounts.dropIfLeft()
  }
  if (isCreate) form.cusId = cusId
  const storedName = form.name
  if (report) applyReport(state, report)
  options.ruleJudgment ||= ruleJudgment
  if (validReport) applyReportAgent(state, validReport)
  if (isCreate && options.registerMode === 'qddk') state.enteredTags = report?.repField?.parentTags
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

/** None for a draft that was another customer's, as it would put their values on the form. */
const draftIdOf = ({ options, form, detailData }: VisitState) =>
  detailData?.cusId && !sameId(detailData.cusId, form.cusId) ? undefined : options.visitId

function fetchFormParts(state: VisitState, accounts: Accounts) {
  const { options } = state
  const { phone, repId, oppId = '' } = options
  return Promise.all([
    customerCenterApi.getSignField({
      phone,
      followType: visitFollowType,
      repId,
      visitId: draftIdOf(state) ?? '',
      oppId,
    }),
    fetchProposal(options, accounts),
  ])
}

/** The customer's stored tags, and with them those that have been entered. */
async function fetchTags(state: VisitState, entered?: CustomerTagGroup[] | null) {
  const { options, userOppId } = state
  const { cusId, tagList } = state.form
  if (tagList) return tagList
  const answer = cusId
    ? await customerCenterApi.getCusTagInfo({ cusId, visitId: draftIdOf(state) }).catch(unlessRefused)
    : undefined
  state.lacksStoredTags = !answer && !!(cusId || options.oppId || userOppId)
  return addTags(rowsOf(answer?.data), entered)
}

/** The entered tags alone would replace the stored ones, so those are read now if they couldn't be read before. */
export async function addStoredTags(state: VisitState, groups: readonly CustomFieldGroup[]) {
  const field = groups.flatMap(({ data }) => data ?? []).find(({ colName }) => colName === 'tag')
  if (!state.lacksStoredTags || !field?.fieldValue?.length) return
  state.form.cusId ??= (await fetchLastVisit(state.options, state.userOppId))?.data?.cusId
  field.fieldValue = await fetchTags(state, field.fieldValue)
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
    visitor.then(() => fetchTags(state, state.enteredTags)),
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
