/** What the page makes of receptions, risks and selling points. */
import type { VorId } from '@/api/customerApi'
import type { JourneyVisit } from '@/api/customerPortraitApi'
import type { StartReception } from '@/api/virtualVisit'
import { shorten } from '@/utils/cutText'
import { toTimestampMs } from '@/utils/date'

const titleLength = 8
export const shortTitle = (title?: string | null) => shorten(title, titleLength)

/** Managers see every reception run, others only their own. */
export const showsClock = (
  { hasReception, hasMyself, startVisitTime }: StartReception,
  isManager: boolean,
): boolean => Boolean(hasReception && startVisitTime && (isManager || hasMyself))

/** A risk of the journey; the last four tell where its recordings are. */
export interface RiskItem {
  hasSelected?: boolean
  speechId?: string
  speechName?: string
  dimensionName?: string
  matches?: { audioId?: string }[]
  audioIds?: string[]
  __voiceApiPrefix?: string
  __voiceApiType?: string
  __virtuallyVisitId?: string
  __modelCategory?: string
}

/** What the popup with the passages of a recording receives. */
export interface SliceRequest {
  /** "fengkong" a risk, "maidian" a selling point. */
  targetType: 'fengkong' | 'maidian' | (string & {})
  targetId: string
  targetName: string
  text?: string
  audioIds: string[]
  speechId: string
  speechName?: string
  dimensionName?: string
  field?: string
  modelCategory: string
  voiceApiPrefix?: string
  voiceApiType: string
  virtuallyVisitId: string
  vorId?: VorId
  timestamp?: number
}

export interface RiskPayload {
  source?: string
  list?: RiskItem[]
  voiceApiType?: string
  virtuallyVisitId?: string
  modelCategory?: string | number
}

export function markedRisks(payload: RiskPayload | RiskItem[]): RiskItem[] {
  const { source, list, ...from }: RiskPayload = Array.isArray(payload) ? { list: payload } : payload
  return (list ?? []).map(item => ({
    ...item,
    __voiceApiPrefix: source === 'medicalBeauty' ? 'lunex' : '',
    __voiceApiType: from.voiceApiType ?? '',
    __virtuallyVisitId: from.virtuallyVisitId ?? '',
    __modelCategory: String(from.modelCategory ?? ''),
  }))
}

export function sliceOfRisk(item: RiskItem): SliceRequest {
  const [speechId, speechName, dimensionName] = [item.speechId, item.speechName, item.dimensionName].map(
    text => text ?? '',
  )
  const matches = Array.isArray(item.matches) ? item.matches.map(({ audioId }) => audioId) : []
  return {
    targetType: 'fengkong',
    targetId: speechId,
    targetName: dimensionName ? `${speechName}:${dimensionName}` : speechName,
    text: speechName,
    audioIds: [...matches, ...(item.audioIds ?? [])].filter((id): id is string => Boolean(id)),
    speechId,
    speechName,
    dimensionName,
    voiceApiPrefix: item.__voiceApiPrefix ?? '',
    voiceApiType: item.__voiceApiType ?? '',
    virtuallyVisitId: item.__virtuallyVisitId ?? '',
    modelCategory: item.__modelCategory ?? '',
    timestamp: Date.now(),
  }
}

export const audioIdList = (ids: unknown): string[] =>
  (Array.isArray(ids) ? ids.map(String) : typeof ids === 'string' ? ids.split(',') : []).filter(Boolean)

export interface IncompleteRecording {
  audioIds?: string[]
  visitId?: string
  /** A code of `noAudioReasonLabels`. */
  reason?: string
  /** The badge was switched on late. */
  isDelayed?: boolean
  /** Offers the retry. */
  showRightBtn?: boolean
}

const retryWindow = 604_800_000
/** Recordings can be matched again for a week after the reception. */
export function canRetryMatch(endVisitTime: unknown, now = Date.now()) {
  const elapsed = now - toTimestampMs(endVisitTime)
  return Boolean(endVisitTime) && elapsed > 0 && elapsed < retryWindow
}

export interface MissingRecording {
  /** Offers to mark the visit as special. */
  showLeftBtn?: boolean
  item: Pick<JourneyVisit, 'visitId' | 'visitTime' | 'virtuallyVisitInfo'>
}
