/** What the visit form knows, and the steps by which each source adds to it. Later steps overwrite earlier ones. */
import type { CustomerTagGroup, Id } from '@/qvapp-vrz/util/api/records'
import type {
  AgentReportRecord,
  ConsultantRow,
  VisitDetail,
  VisitPhoneRecord,
} from '@/qvapp-vrz/util/api/visitRecords'
import { visitorName } from '@/qvapp-vrz/util/visitStatus'
import { formatDate } from '@/utils/date'
import { sameId } from '@/utils/ids'
import type { DeskQuery } from '../../util/routes'
import { agentChannelText } from '../../util/visitRequests'

export interface VisitConsultant extends Partial<ConsultantRow> {
  id?: string
  /** 0: the consultant stands for this visit. */
  saleStatus?: number
  isVerify?: boolean
  /** The account is gone. */
  leave?: boolean
}

/** Only such a consultant is shown on the form and gets the visit; for any other the desk has to choose. */
export const standsForVisit = ({ id, isVerify, saleStatus }: VisitConsultant) =>
  !!id && !!isVerify && String(saleStatus) === '0'

export interface ConsultantChoice extends ConsultantRow {
  saleStatus: 0
  /** A change of consultant, or a duty reception. */
  sourceType: 'genghuan' | 'yiwu'
}

export interface VisitState {
  options: DeskQuery
  /** Goes back to the server with the saved record. */
  form: VisitDetail & { name?: string; [member: string]: any }
  saleInfo: VisitConsultant
  source: { id?: Id; value?: string }
  knowWayDetail?: string
  gender?: number
  visitPhone: string
  userOppId?: string
  /** The status of the phone's last visit when the form opened. */
  lastVisitStatus?: VisitPhoneRecord['status']
  repInfo?: AgentReportRecord
  /** By an agent, or for a visitor who was not on file yet. */
  enteredTags?: CustomerTagGroup[] | null
  /** What the form opened with. */
  tags: CustomerTagGroup[]
  /** The customer's stored tags could not be read. */
  lacksStoredTags?: boolean
  detailData?: VisitDetail
  isShowYiwu: boolean
}

const registerAwayTexts: Record<string, string | undefined> = {
  sddj: '手动登记',
  qddk: '渠道带看',
  zzdj: '自助登记',
}

/** The servers write "0" for nobody. */
export const idOf = (id: unknown) => (id && String(id) !== '0' ? String(id) : '')
const registerAwayOf = (way?: string) => registerAwayTexts[way ?? ''] ?? way
const pick = <T extends object>(record: T, keys: readonly (keyof T)[]) =>
  Object.fromEntries(keys.map(key => [key, record[key]]))

export const newVisitState = (options: DeskQuery): VisitState => ({
  options: { ...options },
  form: options.pageType === 'create' ? { registerAway: registerAwayOf(options.registerMode) } : {},
  saleInfo: {},
  source: {},
  tags: [],
  visitPhone: options.pageType === 'create' ? (options.phone ?? '') : '',
  isShowYiwu: false,
})

function takeOrigin(
  state: VisitState,
  from: Pick<VisitPhoneRecord, 'channelId' | 'channelName' | 'knowWay' | 'knowWayDetail'>,
) {
  state.source = { id: idOf(from.channelId), value: from.channelName }
  if (Number(from.knowWay)) state.knowWayDetail = from.knowWayDetail
}

/** A consultant named by a record counts as confirmed and replaceable until the proposal says otherwise. */
function takeConsultant(
  state: VisitState,
  from: Pick<VisitDetail, 'saleId' | 'saleName' | 'salePhone' | 'saleAvatar'>,
) {
  const { saleId, saleName: name, salePhone: phone, saleAvatar: avatar } = from
  state.saleInfo = {
    isVerify: true,
    saleStatus: 0,
    enableModify: true,
    ...state.saleInfo,
    id: idOf(saleId),
    name,
    phone,
    avatar,
  }
}

export function applyPhoneRecord(state: VisitState, record: VisitPhoneRecord, keepsSource: boolean) {
  state.userOppId = record.oppId
  state.visitPhone ||= record.phone ?? ''
  state.gender = record.gender
  if (!keepsSource) takeOrigin(state, record)
  takeConsultant(state, record)
  Object.assign(state.form, pick(record, ['visitFollowCount', 'visitFollowSnapshots']), {
    registerAway: state.form.registerAway || registerAwayOf(record.registerAway),
    name: record.remarkName,
    visitCount: record.visitCount || 0,
  })
}

export function applyRepeatVisit(state: VisitState, visit: VisitDetail, keepsSource: boolean) {
  const { form, options } = state
  if (!visit.visitId) return
  // A visit that was saved without a name has a placeholder in its place.
  const placeholder = visitorName({ phone: options.phone })
  const names = new Set([form.name, visit.remarkName].filter(name => name && name !== placeholder))
  const [name = form.name || visit.remarkName, earlierName] = names
  if (!keepsSource) takeOrigin(state, visit)
  // The desk has declared this visit to be nobody's recommendation.
  if (idOf(visit.repId) && !options.isNatural) options.repId ||= visit.repId
  state.gender = visit.gender
  Object.assign(form, pick(visit, ['phone', 'followCreateTime']), {
    name: earlierName ? `${name}（${earlierName}）` : name,
    registerAway: form.registerAway || registerAwayOf(visit.registerAway),
    visitCount: Math.max(form.visitCount ?? 0, visit.visitCount ?? 0),
    firstVisitTime: visit.followCreateTime?.[0],
  })
}

/** The report's consultant is taken only while the page has none. */
export function applyReportAgent(state: VisitState, report: AgentReportRecord) {
  if (!state.saleInfo.id && idOf(report.saleId)) takeConsultant(state, report)
  Object.assign(state.form, pick(report, ['agentName', 'agentPhone']), {
    agentId: idOf(report.agentId),
    agentChannel: agentChannelText(report),
    name: report.repName || state.form.name,
    phone: report.repPhone || state.form.phone,
  })
}

export function applyReport(state: VisitState, report: AgentReportRecord) {
  state.repInfo = report
  takeOrigin(state, report)
  applyReportAgent(state, report)
  state.form.parentAgents = report.parentAgents
}

const detailMembers = [
  'agentName',
  'agentPhone',
  'agentChannel',
  'parentAgents',
  'phone',
  'visitCount',
  'registerTime',
  'allotTime',
  'receiveStart',
  'receiveEnd',
  'followCreateTime',
  'status',
  'visitId',
  'recordList',
  'tagList',
  'cusId',
  'visitFollowCount',
  'visitFollowSnapshots',
] as const

const noAgent = { agentId: '', agentName: '', agentPhone: '', agentChannel: '', parentAgents: null }

export function applyDetail(state: VisitState, detail: VisitDetail) {
  Object.assign(state, { detailData: detail, visitPhone: detail.visitPhone ?? '', gender: detail.gender })
  state.isShowYiwu = !!Number(detail.ifDuty)
  takeOrigin(state, detail)
  takeConsultant(state, detail)
  Object.assign(state.form, pick(detail, detailMembers), {
    agentId: idOf(detail.agentId),
    name: detail.remarkName,
    registerAway: registerAwayOf(detail.registerAway),
    firstVisitTime: detail.followCreateTime?.[0],
    // The desk has declared this visit to be nobody's recommendation.
    ...(state.options.isNatural && noAgent),
  })
}

/** Replaces what a record knows of its former customer. */
export const applyPicked = ({ form }: VisitState, picked: VisitPhoneRecord = {}) =>
  void Object.assign(form, pick(picked, ['visitCount', 'visitFollowCount', 'visitFollowSnapshots']), {
    name: picked.remarkName,
    followCreateTime: undefined,
    firstVisitTime: undefined,
  })

export function applyProposal(state: VisitState, proposal: VisitConsultant & Pick<VisitDetail, 'saleName'>) {
  Object.assign(state.saleInfo, proposal)
  takeConsultant(state, proposal)
}

export function applyChoice(state: VisitState, { sourceType, saleId, ...choice }: ConsultantChoice) {
  state.isShowYiwu = sourceType === 'yiwu'
  if (!idOf(saleId)) return
  state.form.allotTime = formatDate(Date.now())
  // The consultant on show can be confirmed before the list has loaded, which knows the name.
  const { name, phone, avatar } = sameId(saleId, state.saleInfo.id) ? state.saleInfo : {}
  // The check of a choice need not say whether the desk may change it.
  const before = standsForVisit(state.saleInfo) ? state.saleInfo.enableModify : undefined
  const enableModify = choice.enableModify ?? before ?? true
  state.saleInfo = { name, phone, avatar, ...choice, id: idOf(saleId), isVerify: true, enableModify }
}
