/** The query of the recording page: built and read here only. */
import { pageUrl } from '@/platform/pages'

/**
 * "1" visit, "2" customer review, "3" shared passage, "4" live reception, "5" phone follow-up, "6" message
 * follow-up, "7" sales review, "recording-center" an entry of the recording centre.
 */
export type SourceType = '1' | '2' | '3' | '4' | '5' | '6' | '7' | 'recording-center'

/** Everything arrives as text. */
export interface VoiceDetailRoute {
  sourceType?: SourceType | (string & {})
  /** Recording ids joined by ","; of a shared passage the id of its record. */
  id?: string
  /** Another one than a single `id` is played in its place. */
  sourceTypeId?: string
  sourceFollowType?: string
  /** ms into the recording at which to begin. */
  startTime?: string
  /** Begin of the sentence whose comments open at once. */
  beginTime?: string
  summaryId?: string
  shareSummaryId?: string
  onSearchKey?: string
  /** "1": open the share sheet with every sentence chosen. */
  openShare?: string
  /** "outside" with a `token`: a link that somebody without a login opened. */
  type?: string
  token?: string
  hasAll?: string
  visitId?: string
  /** "1": it has a customer without a visit, and nobody is asked to bind it to another one. */
  hasCustomer?: string
  virtualId?: string
  vorId?: string
  /** Of a manager's voice session: the staff member; the id is then the session's. */
  targetUserId?: string
  sessionId?: string
  audioId?: string
  /** Of an outside link, from its share record. */
  tenantId?: string
  estateId?: string
  // Sent by some callers; the page does not read them.
  from?: string
  bizId?: string
  valueId?: string
  messageId?: string
  pageSource?: string
  needCustomerAuth?: string
  fromThird?: string
}

const page = '/pages/voice-detail/index'

/** Messages (methods 1 and 2) are "6", calls and everything else "5". */
export const followSourceType = (followType: unknown): SourceType =>
  ['1', '2'].includes(String(followType)) ? '6' : '5'

export function recordingKind(sourceType = '1'): string {
  if (sourceType === '7') return '销售复盘'
  if (sourceType === '2') return '客户复盘'
  return Number(sourceType) > 4 ? '客户跟进' : '客户面谈'
}

/**
 * The address of a recording. `id` takes one id or several, `sourceTypeId` is the first of them unless given,
 * and a follow-up's `sourceFollowType` decides its kind.
 */
export function buildVoiceDetailRoute({
  id,
  ...query
}: { [key in keyof VoiceDetailRoute]?: unknown }): string {
  const ids = [id].flat().filter(value => value !== undefined && value !== null && value !== '')
  const isFollow = query.sourceType === undefined && query.sourceFollowType !== undefined
  return pageUrl(page, {
    id: ids.length ? ids.join(',') : undefined,
    sourceTypeId: ids.length ? String(ids[0]).split(',')[0] : undefined,
    sourceType: isFollow ? followSourceType(query.sourceFollowType) : '1',
    ...Object.fromEntries(Object.entries(query).filter(([, value]) => value !== undefined)),
  })
}

export interface SourceKind {
  isRecordingCenterType: boolean
  isOutside: boolean
  isAiReceptionType: boolean
  isShareType: boolean
  isVisitType: boolean
  isPankeType: boolean
  isFollowType: boolean
  /** A follow-up made by phone. */
  isPhoneVoiceDetail: boolean
  isStaffVoiceType: boolean
  /** Messages in place of a sound. */
  isChatType: boolean
}

/** What changes with the source. An outside link counts as a shared passage once its token is resolved. */
export function recordingSourceKind(route: VoiceDetailRoute): SourceKind {
  const type = String(route.sourceType ?? '')
  return {
    isRecordingCenterType: type === 'recording-center',
    isOutside: route.type === 'outside',
    isAiReceptionType: type === '4',
    isShareType: type === '3',
    isVisitType: type === '1',
    isPankeType: type === '2',
    isFollowType: type === '5' || type === '6',
    isPhoneVoiceDetail: type === '5',
    isStaffVoiceType: Boolean(route.targetUserId),
    isChatType: type === '6',
  }
}

/** Several recordings play as one list; a single id gives way to another `sourceTypeId`. */
export function recordingIds({ id = '', sourceTypeId }: VoiceDetailRoute): string[] {
  const ids = id.split(',')
  return ids.length === 1 && sourceTypeId && sourceTypeId !== id ? [sourceTypeId] : ids
}
