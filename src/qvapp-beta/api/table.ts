/** Review tables: the form, its detail and the records of a customer. */
import type { VorId } from '@/api/customerApi'
import type { PankeVisitInfo } from '@/api/pankeApi'
import type { SpeechHitRecord } from '@/api/speechModelApi'
import { dataOf } from '@/qv-base/http/dataOf'
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'
import type { PankeField, PankeValueStruct } from '../utils/pankeField'

const prefix = servicePrefixes.PANKE
/**
 * For GET and POST, which need the complete address.
 */
const app = `${prefix}/app/panke`
/**
 * Adds the prefix and /app/panke itself, so callers pass only the rest, beginning with a slash.
 */
const get = <T>(url: string, params: object) => serviceGet<T>({ prefix, url: `/app/panke${url}`, params })

/**
 * Both ids are optional, so the compiler doesn't notice a missing one. The review form submits
 * with eventRecordId to the plain endpoint and with customerId to the "vor" one.
 */
export interface RecordIds {
  eventRecordId?: string
  /** The customer's id in the review service. */
  customerId?: string
}
/**
 * The first three lists become the groups of the review form. The preset fields aren't shown
 * there; they only feed the rules that decide which questions appear.
 */
export interface CheckTable {
  checkList?: PankeField[] | null
  emptyList?: PankeField[] | null
  completeList?: PankeField[] | null
  presetFieldList?: PankeField[] | null
}
export interface PankeFieldClass {
  classId?: string
  className?: string
  fieldList?: PankeField[] | null
}
/**
 * The time may arrive as text, so convert it before calculating with it.
 */
interface Moment {
  audioId?: string
  beginTime?: number | string
}
/**
 * A recalled answer can point to its source through gpt, aiPortrait or dialogue; each of them may
 * be null.
 */
export interface AiRecallItem {
  fieldId?: string
  value?: string
  valueStructs?: PankeValueStruct[] | null
  priorityCode?: string
  priorityName?: string
  textFragment?: string
  gpt?: Moment | null
  aiPortrait?: Moment | null
  dialogue?: { speechId?: string; fileId?: string; speechName?: string } | null
}
export interface BatchVisit {
  messageId: string
  eventRecordId?: string
  visitId?: string
  visitTime?: string
  /** 2: done. */
  status?: number
  latest?: boolean
  customerHead?: { url?: string } | null
}
/**
 * Here type tells tables from sessions and status tells how far they are; status can be null,
 * which is none of its three numbers.
 */
export interface PankeEventRecord {
  /** 1: a table that a visit triggered; otherwise a review session. */
  type?: number
  /** 0 not completed, 1 completed, -1 no completion needed. */
  status?: number | null
  remark?: string
  sopType?: number
  bizId?: string
  eventRecordId?: string
  name?: string
  avatar?: { url?: string } | null
  createTime?: string
  durationMsg?: string
}
/**
 * Both parts can be null, so the customer's head and the list of events have to be checked
 * separately.
 */
export interface RecordDetail {
  cusVisitInfo?:
    (PankeVisitInfo['cusInfo'] & { majorUserName?: string; vorId?: VorId; dealStatus?: number }) | null
  eventRecordInfos?: PankeEventRecord[] | null
}

export const getCheckTable = (params: RecordIds) => get<CheckTable>('/v2/check-table', params)
export const getVorCheckTable = (params: RecordIds) => get<CheckTable>('/v2/vor/check-table', params)
/**
 * Builds the submit call for one address. The toast is off because the review form shows the
 * failure itself and reads the error's code to find a required field.
 */
const submitTo = (url: string) => (params: RecordIds & { fieldDataList: PankeField[] }) =>
  servicePost({ prefix, url: `/app/panke${url}`, params, isFormatParams: true, isShowToast: 'none' })
export const submitTable = submitTo('/table')
export const submitVorTable = submitTo('/vor/table')
/**
 * Rows may have no title or a null value; the review form turns both into empty text when it
 * builds the text to copy.
 */
export const getTableShare = (params: RecordIds) =>
  GET<{ title?: string; value?: string | null }[]>({ url: `${app}/vor/complete-table/share`, params })
/**
 * Anything but an array, such as null, becomes an empty list, so callers can iterate without a
 * check.
 */
export async function getBatchVisits(batchTableMessageId: string) {
  const visits = dataOf(await get<BatchVisit[]>('/batchTable/visits', { batchTableMessageId }))
  return Array.isArray(visits) ? visits : []
}
/**
 * The caller may silence the toast, which suits a request that is repeated until the text exists.
 */
export const getWhiteDesc = (cusId: string, options?: { isShowToast: 'none' }) =>
  serviceGet<{ textFragments?: string[] | null }>({
    prefix,
    url: '/white/desc/get',
    params: { cusId },
    ...options,
  })
export const getVorTableCusVisitInfo = (params: RecordIds) =>
  servicePost<PankeVisitInfo>({ prefix, url: '/app/panke/vor/tableCusVisitInfo', params })

/**
 * Two levels can be null: the list of classes and the field list within each class.
 */
type Classes = { classList?: PankeFieldClass[] | null }
export const getCompleteTable = (params: RecordIds) =>
  GET<Classes>({ url: `${app}/v2/complete-table`, params })
/**
 * Fails without a toast, unlike getCompleteTable, so the caller has to report the problem.
 */
export const getVorCompleteTable = (params: RecordIds) =>
  GET<Classes>({ url: `${app}/v2/vor/complete-table`, params, isShowToast: 'none' })
export const getAiAssistedRecall = (params: { eventRecordId: string; fieldId: string }) =>
  GET<AiRecallItem[]>({ url: `${app}/ai-assisted-recall`, params })
/**
 * Answers in the same shape as getAiAssistedRecall, but is looked up by customer instead of event
 * record.
 */
export const getVorAiAssistedRecall = (params: { customerId: string; fieldId: string }) =>
  GET<AiRecallItem[]>({ url: `${app}/vor/ai-assisted-recall`, params })
/**
 * Goes to the default service, not to the review service that the other calls here use.
 */
export const getSpeechHitListV2 = (params: {
  fileIdList: string[]
  speechIdList: string[]
  estateId?: string
}) => POST<SpeechHitRecord[]>({ url: `${servicePrefixes.DEFAULT}/audio/nlp/speech:hitList-v2`, params })

// Empty values are kept: they mean "cleared".
export const saveVorTableField = (params: object) =>
  POST({ url: `${app}/vor/table/field`, params, isFormatParams: false })
/**
 * Keeps empty values for the same reason as saveVorTableField.
 */
export const saveVorTableFieldV2 = (params: object) =>
  POST({ url: `${app}/vor/v2/table/field`, params, isFormatParams: false })

export const getPankeRecordDetail = (params: RecordIds) => get<RecordDetail>('/v2/detail', params)
export const getVorPankeRecordDetail = (params: RecordIds) => get<RecordDetail>('/vor/v2/detail', params)
/**
 * Picks the address by the ids: with a customerId, "/pankeDurationDetail" becomes
 * "/vor/pankeDurationDetail". An empty customerId counts as none and leaves the address as it is.
 */
const figureDetail = (url: string) => (params: RecordIds) =>
  get<Record<string, string | number | null>>(`${params.customerId ? '/vor' : ''}${url}`, params)
export const getCollaborateCountDetail = figureDetail('/manage/collaborate/cusCountDetail')
export const getPankeDurationDetail = figureDetail('/pankeDurationDetail')

/**
 * Describes one filter; fieldFormat decides how its values are to be read, and both value lists
 * may be null.
 */
export interface FilterField {
  sort?: null
  /** 1 single choice, 2 multiple choice, 5 date range. */
  fieldFormat: number
  fieldCode: string
  fieldName: string
  values?: any[] | null
  defVal?: any[] | null
  descVal?: string
  otherContent?: string
  checkedOther?: boolean
}
export const getPankePermissions = () => GET<string[]>({ url: `${prefix}/permission` })
/**
 * Asks for many records in one request; a rate may be a number or text, so don't compare it
 * unconverted.
 */
export const getCompletionRates = (eventRecordIds: string[]) =>
  POST<Record<string, number | string>>({ url: `${app}/page/score`, params: { eventRecordIds } })
/**
 * The answer is a list whose entries each hold their own conditions, so the filters have to be
 * gathered from all entries.
 */
export const getSearchConditions = () =>
  GET<{ conditions?: FilterField[] | null }[]>({
    url: `${prefix}/common/searchCondition`,
    params: { type: 1 },
  })

/**
 * Belongs to the collection table and is separate from PankeField, which the review form uses.
 */
export interface TableField {
  fieldId: string
  bizId?: string
  /** 1 visit, 2 portrait, 3 custom, 4 description. */
  bizSource: number
  bizValueType: number
  title: string
  value?: string | null
  valueId?: string | null
  options?: { name: string; value: string }[] | null
  required?: number
  canUpdate?: number
}
export interface CollectionTable {
  status?: number
  audioIds?: string[] | null
  fieldDataList?: TableField[] | null
}
export const getCollectionTable = (messageId: string) =>
  GET<CollectionTable>({ url: `${app}/table`, params: { messageId } })
/**
 * Uses the same address as getCollectionTable with another method. Partial fields are accepted,
 * and formatting stays off so that emptied answers go out too.
 */
export const submitCollectionTable = (params: { messageId: string; fieldDataList: Partial<TableField>[] }) =>
  POST({ url: `${app}/table`, params, isFormatParams: false })
/**
 * Takes only title and value of each description and answers with one text.
 */
export const describeCustomer = (params: {
  messageId: string
  descList: Pick<TableField, 'value' | 'title'>[]
}) => POST<string>({ url: `${app}/describe`, params })
