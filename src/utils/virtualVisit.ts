/** A reception recorded with the badge, and the rules that every page derives from it. */
import { formatDate, toTimestampMs } from './date'

export type NoAudioReason =
  'VISIT_NO_IN_TIME' | 'RECEPTION_CONFLICT' | 'NO_ELECTRICITY' | 'NO_OPEN' | 'CHARGING'

/** Times are "YYYY-MM-DD HH:mm:ss". Numbers may arrive as text. */
export interface VirtualVisit {
  id?: string
  userId?: string
  startVisitTime?: string
  /** Empty while the reception is open. */
  endVisitTime?: string
  /** 1: ended by hand. */
  manualEndStatus?: number
  /** -1 no reception service, 10 recording, 20 over and still synchronising. */
  serviceStatus?: number
  /** The matched visitor order; "0" before the match. */
  mateVisitId?: string
  mateAudioIds?: string[]
  /** The main recording; "0" when there is none. */
  mateAudioId?: string
  /** 1 not synchronised, 2 synchronising, 5 in transfer on the phone, 0 nothing pending. */
  syncAudio?: number
  /** ms */
  duration?: number
  /** -1: fragments are missing. */
  audioFragmentFull?: number
  audioStatus?: 'NO_AUDIO' | 'INCOMPLETE_AUDIO' | 'DELAYED_OPEN'
  noAudioReason?: NoAudioReason
  /** The same code, as the upload list and the customer journey receive it. */
  abnormalAudioReason?: NoAudioReason
  /** 0: the visitor order reached the server late. */
  isDelay?: number
  isDelayedOpen?: boolean
  customerInfo?: { name?: string; phone?: string; gender?: number; customerAvatar?: { url?: string } }
  sn?: string
  audioName?: string
  virtuallyType?: number
  /** Set on the phone: this visit's slice of a recording that a group shares. */
  preCutStartTime?: string
  preCutEndTime?: string
}

/** Why a reception has no recording, or only a part of it. */
export const noAudioReasonLabels: Readonly<Record<string, { label: string }>> = {
  VISIT_NO_IN_TIME: { label: '来访单同步不及时' },
  RECEPTION_CONFLICT: { label: '客户到访时，销售正在接待其他客户' },
  NO_ELECTRICITY: { label: '接待时，工牌疑似处于没电状态' },
  NO_OPEN: { label: '接待时，销售未开启接待' },
  CHARGING: { label: '接待时，工牌疑似正在充电' },
}

/** Compares as numbers; an absent value equals nothing, not even 0. */
const is = (value: unknown, wanted: number) => value != null && value !== '' && Number(value) === wanted

/** A reception ended by hand is over, although the server reports it until its recording has arrived. */
export const isCurrentReception = (visit?: VirtualVisit | null): visit is VirtualVisit & { id: string } =>
  Boolean(visit?.id) && !is(visit?.manualEndStatus, 1)

export const isWaitingForMatch = (visit: VirtualVisit) => visit.mateVisitId === '0'

/** The two lines of a row that has no customer yet. */
export const waitingLines = (visit: VirtualVisit) => ({
  name: formatDate(visit.startVisitTime, 'YYYYMMDDHHmmss'),
  note: '正在等待来访单匹配',
})

/** An open visit without reception service, audio or a late order: a tap opens the visit, not a recording. */
export const isNoMatchConfig = (
  visit: Pick<VirtualVisit, 'endVisitTime' | 'serviceStatus' | 'mateAudioIds' | 'isDelay'>,
) => !visit.endVisitTime && is(visit.serviceStatus, -1) && !visit.mateAudioIds?.length && !isLateOrder(visit)

export const isNotAudio = (visit?: VirtualVisit | null) =>
  !!visit && !isSyncing(visit) && !visit.mateAudioIds?.length

export const isLateOrder = (visit: Pick<VirtualVisit, 'isDelay'>) => is(visit.isDelay, 0)

export function noAudioStatusText(visit: VirtualVisit): string {
  if (visit.isDelayedOpen === true) return '人为延误'
  return visit.audioStatus === 'NO_AUDIO' && visit.noAudioReason === 'NO_OPEN' ? '销售未开启' : ''
}

/** The label that a row shows; a late order hides the no-audio label. */
export const receptionLabel = (visit: VirtualVisit) =>
  isLateOrder(visit) ? '来访单同步不及时' : noAudioStatusText(visit)

/** A tap on the recording status explains the reason instead of offering a retry or a merge. */
export const hasPowerReason = (visit: VirtualVisit) =>
  isNotAudio(visit) && (visit.noAudioReason === 'NO_ELECTRICITY' || visit.noAudioReason === 'CHARGING')

export const hasRecording = ({ mateAudioId }: Pick<VirtualVisit, 'mateAudioId'>) =>
  !!mateAudioId && String(mateAudioId) !== '0'
export const isIncomplete = (visit: VirtualVisit) => is(visit.audioFragmentFull, -1)
export const isSyncing = (visit: VirtualVisit) => is(visit.syncAudio, 2)
export const isTransferring = (visit: VirtualVisit) => is(visit.syncAudio, 5)

const day = 86_400_000

export const canCorrectTime = (visit: VirtualVisit, now = Date.now()) =>
  !!visit.endVisitTime && Math.floor(Math.abs(now - toTimestampMs(visit.endVisitTime)) / day) < 7
