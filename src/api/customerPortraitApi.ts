/** What is known of one customer, and what the AI expects of them. */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { CustomerTagField, VorId } from './customer/records'

const prefix = servicePrefixes.CUSTOMER

/** The badge's side of a reception. */
interface JourneyReception {
  id?: string
  endVisitTime?: string
  /** -1 no reception service, 20 over and still synchronising. */
  serviceStatus?: number
  /** 0: the visitor order reached the server late. */
  isDelay?: number
  mateAudioIds?: string[]
  matchAudioId?: string
  audioStatus?: 'NO_AUDIO' | 'INCOMPLETE_AUDIO' | 'DELAYED_OPEN' | (string & {})
  abnormalAudioReason?: string
  audioSync?: boolean
  /** ms of sound that have arrived. */
  audioDuration?: number
  /** The newest reminder: 20 pushing to close, 30 about to lose the customer. */
  tagValue?: number
}

/** A reception on the customer's journey. */
export interface JourneyVisit {
  visitId?: string
  visitTime?: string
  /** Which visit it is; -1: not counted. */
  visitTimes?: number
  visitCount?: number
  dealStatus?: number
  status?: 'IN_SERVICE' | 'IN_SYNC' | 'UN_KNOW' | (string & {})
  /** ms of sound that have arrived so far. */
  uploadedTime?: number
  visitSpecial?: boolean
  audioIds?: string[] | null
  audioCount?: number
  hasVideo?: boolean
  /** ms, shown beside the visit. */
  timer?: number
  virtuallyVisitInfo?: JourneyReception | null
}

/** A contact outside the sales office. */
export interface JourneyFollow {
  followId?: string
  followNewMethod?: number
  followOldMethod?: number
  /** The contact stands under the key of its method. */
  [method: string]: unknown
}
export interface JourneyContact {
  /** 1: a call that nobody answered. */
  type?: number
  /** ms */
  duration?: number
  /** Messages. */
  count?: number
  audioId?: string
}

export interface JourneyItem {
  /** "aivoice": a reception, in `visit`; else the record stands under the key of this name. */
  type: string
  visit?: JourneyVisit
  audioIds?: string[]
  time?: string
  matchCount?: number
  speechId?: string
  speechName?: string
  targetName?: string
  [type: string]: unknown
}

/** A value that the project has configured for a field. */
export interface PortraitFieldOption {
  id: string
  name: string
  value: string
  parentId: string
  /** 1: offered. */
  status: number
  valueId: string
  valueParentId: string
}

/** Something that matters to a customer, as the AI has heard or read it. */
export interface SensitivePoint {
  id: string
  /** "follow": taken from a follow-up. */
  type?: string
  valueStr?: string
  classification?: string
  audios?: PointAudio[]
  /** ms in the first recording. */
  beginTime?: string | number
  endTime?: string | number
  textFragment?: string
  /** Somebody has commented on it. */
  focus?: boolean | number
  isNew?: boolean | number
}
export interface PointAudio {
  id?: string
  fileId?: { id?: string; url?: string } | null
}
export interface VisitPoints {
  allPoints?: SensitivePoint[]
  show?: boolean
  points?: { visitCount: number; focusList: SensitivePoint[]; audios?: PointAudio[] }[]
}

/** A changed value: chosen ids with the customer's own text, or any other value. */
export interface PortraitChange {
  vorId: VorId
  fieldId: string
  valueIds?: string[]
  otherValue?: string
  fieldValue?: string
}

export const customerTrajectory = (params: { vorId: VorId }) =>
  GET<JourneyItem[]>({ url: `${prefix}/customer/trajectory`, params })

export const fieldValueCfgListByField = (params: { fieldId: string }) =>
  POST<Partial<PortraitFieldOption>[]>({ url: `${prefix}/field/value/cfg/list-by-field`, params })

export const focusVorList = (params?: { vorId: VorId }) =>
  GET<VisitPoints>({ url: `${prefix}/customer/focus/vor/list`, params })
export const pointVorList = (params?: { vorId: VorId }) =>
  GET<VisitPoints>({ url: `${prefix}/customer/point/vor/list`, params })

/** What arrives empty is cleared. */
export const portraitSubmit = (params: PortraitChange) =>
  POST({ url: `${prefix}/customer/portrait/submit`, params, isFormatParams: false })

export const predictCanPredict = (params: { vorId: VorId }) =>
  POST<{ canPredict?: boolean; hasHistoryPredict?: boolean; reason?: string }>({
    url: `${prefix}/predict/can-predict/${encodeURIComponent(params.vorId)}`,
    params,
  })

/** Do the portraits that the AI predicts show to this user? */
export const predictCanView = () => GET<boolean>({ url: `${prefix}/predict/can-view` })

export const rePredict = (params: { vorId: VorId }) =>
  POST({ url: `${prefix}/predict/re-predict/${encodeURIComponent(params.vorId)}`, params })

/** The project's agreement on the use of personal data. */
export const tagAgreement = () => GET<string>({ url: `${prefix}/estate/cfg/tag-agreement` })

export const userOperationLog = (params: {
  vorId: VorId
  category: string
  content: string
  extText?: string
}) => POST({ url: `${prefix}/user-operation-log`, params })

/** Some are called by their names. */
export const customerPortraitApi = Object.freeze({
  customerTrajectory,
  fieldValueCfgListByField,
  focusVorList,
  pointVorList,
  portraitSubmit,
  predictCanPredict,
  predictCanView,
  rePredict,
  tagAgreement,
  userOperationLog,
})

/** A value that a field has or had, and where it came from. */
export interface FieldSnapshot extends Partial<CustomerTagField> {
  id?: string
  title?: string
  value?: string
  valueShowStr?: string
  valueId?: string
  /** A review, a recorded reception, a follow-up. */
  trace?: 'panke' | 'aivoice' | 'follow' | (string & {})
  createTime?: string
}

export const getFieldTagSnapshot = (params: { vorId: VorId; fieldId: string }) =>
  GET<FieldSnapshot[]>({ url: `${prefix}/tagSnapshot/field-list`, params })
