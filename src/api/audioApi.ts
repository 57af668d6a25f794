/** Recordings, their transcripts and the cards that go with them. */
import { isLunexEdition } from '@/config/baseUrl'
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { AudioStatus } from '@/utils/recordingLabels'

/** A share of the talk; the first fields are the server's, the last four are laid over it by `resolveSpeaker`. */
export interface Speaker {
  /** Name of the speaker's role; tells speakers apart within one transcript. */
  role: string
  roleKey?: number
  ratio?: number | string
  roleName?: string
  name?: string
  userName?: string
  userAvatar?: string | { url?: string }
  userId?: string
  isConsultant?: boolean
  consultantLabel?: string
}

export interface AudioRecord {
  id?: string
  audioId?: string
  audioName?: string
  /** The name that the user gave. */
  audioShowName?: string
  status?: AudioStatus
  fileId: { id?: string; url: string }
  durationInfo: { duration?: number; startTime?: string; endTime?: string }
  userInfo: { id?: string; name?: string; avatar?: string | { url?: string } }
  talkRatio: Speaker[]
  deviceInfo: { deviceName?: string; sn?: string; channel?: string; imei?: string }
  /** 10 while the badge still records. */
  serviceStatus?: number
  hasVideo?: boolean
  materialCount?: number
  /** Follow-ups only. */
  customerInfo?: { id?: string; avatarUrl?: string; name?: string; phoneMasked?: string }
  audioType?: string
  /** Of the recording centre. */
  businessScene?: string
  /** The recording is being cut, or must not be. */
  cutting?: boolean
  noCut?: boolean
}

export interface TranscriptText extends Omit<Speaker, 'ratio'> {
  text: string
  /** ms from the start of the recording; of chat material a moment. */
  beginTime: number
  endTime: number
  commentaryNum?: number
  /** 3: spoken in a chat; 2 and 4: no words to search. */
  textType?: number
  fileId?: { name?: string; url?: string }
  iconClass?: string
  iconColor?: string
  /** Laid over the sentence by a check. */
  feedback?: number
  flagInfo?: Record<string, any>
}

export interface TranscriptInfo {
  language?: string
  talkRatios: Speaker[]
  texts: TranscriptText[]
  /** Whose voices the server knew, by role key. */
  roleVoiceMap?: Record<string, { userId?: string; userName?: string }>
}

/** The customer of a visit, as the cards over a recording show it. */
export interface VisitCard {
  visitId?: string
  vorId?: string
  customerId?: string
  bind?: string | boolean
  cusName?: string
  phone?: string
  avatar?: { url?: string }
  visitStatus?: number | string
  dealStatus?: unknown
  visitTime?: string
  focus?: number | boolean
  valid?: number | boolean
  isAiReceptionType?: boolean
  majorUserInfo?: { userId?: string; userName?: string }
  majorSaleUser?: { id?: string; name?: string; phone?: string }
  minorSaleUsers?: { id?: string; name?: string }[]
  supportUserInfo?: NamedUser | NamedUser[]
  hasVideo?: boolean
  /** 1: a special one, which needs no recording, and why. */
  visitSpecial?: number
  visitType?: string
  visitLabel?: string
  specialReason?: string
  /** The recording belongs to several visits, and nobody knows which of them is meant. */
  isAmbiguous?: boolean
}
interface NamedUser {
  userName?: string
  name?: string
}
/** The customer of a review. */
export interface PankeCard {
  vorId?: string
  cusName?: string
  phone?: string
  avatar?: { url?: string }
}
export interface ShareCard {
  remark?: string
  shareUserName?: string
  /** How often it was looked at and heard. */
  browseNum?: number
  receiveNum?: number
}
export interface AudioCards {
  share?: ShareCard | null
  visit?: VisitCard | null
  panke?: PankeCard | null
}

type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>
/** `tenantId` and `estateId` for viewers without a login. */
export interface AudioQuery {
  id?: string
  audioType?: string | number
  followupId?: string
  tenantId?: string
  estateId?: string
}

const prefix = () => (isLunexEdition() ? servicePrefixes.LUNEX_AI_VOICE : servicePrefixes.DEFAULT)
const outside = `${servicePrefixes.DEFAULT}/out/audio`
const follow = `${servicePrefixes.FOLLOW}/app/follow/audio`

export const getAudioInfo = (params: AudioQuery, options?: Options) =>
  GET<AudioRecord>({ url: `${prefix()}/app/audio/info`, params, ...options })
export const getOutsideAudioInfo = (params: AudioQuery & { isOutside?: boolean }, options?: Options) =>
  GET<AudioRecord>({ url: `${outside}/info`, params, ...options })
export const getFollowAudioInfo = (params: AudioQuery, options?: Options) =>
  GET<AudioRecord>({ url: `${follow}/info`, params, ...options })

export const getAudioText = (params: AudioQuery, options?: Options) =>
  GET<TranscriptInfo>({ url: `${prefix()}/app/audio/text`, params, ...options })
export const getOutsideAudioText = (params: AudioQuery, options?: Options) =>
  GET<TranscriptInfo>({ url: `${outside}/text`, params, ...options })
export const getFollowAudioText = (params: AudioQuery, options?: Options) =>
  GET<TranscriptInfo>({ url: `${follow}/text`, params, ...options })

export const getAudioCard = (
  { isOutside, ...params }: AudioQuery & { isOutside?: boolean },
  options?: Options,
) =>
  GET<AudioCards>({
    url: isOutside ? `${outside}/card` : `${prefix()}/app/audio/card`,
    params: isOutside ? { ...params, isOutside } : params,
    ...options,
  })

/** Starts the transcription. */
export const fetchAsr = (params: AudioQuery) =>
  POST({ url: `${prefix()}/app/audio/asr`, params, isReject: false })

/** `type` 1: somebody opened the recording. Never shows a failure. */
export const reportAudioRecord = (
  params: { type: number } & ({ audioId: string } | { caseShareRecordId: string }),
) =>
  GET({
    url: `${servicePrefixes.DEFAULT}${'caseShareRecordId' in params ? '/share/case/record' : '/audio/record'}`,
    params,
    isReject: false,
    isShowToast: 'none',
  })

/** Shares a passage as a case; answers the id of its record. */
export const createAudioShareRecord = (params: {
  audioId?: string
  remark?: string
  beginTime: number
  endTime: number
  /** JSON text {shareSummaryId} */
  shareConfig?: string
}) => POST<string>({ url: `${servicePrefixes.DEFAULT}/app/share/case/create`, params })

export interface TranscriptSentence {
  beginTime: number
  endTime: number
  /** -1 the recording's salesperson, other negative values colleagues, 0 and up customers. */
  role?: number
  text: string
  textContext?: string
}
export interface BadgeAudioDetail {
  status?: number
  userList?: unknown[] | null
  fileUrl?: { url?: string } | null
  transcriptList?: TranscriptSentence[] | null
  userId?: string
  userName?: string
  userHeadUrl?: { url?: string } | null
  startTime?: string
  visitIds?: string[] | null
  visitId?: string
}
export const getAudioDetail = (id: string) =>
  GET<BadgeAudioDetail>({ url: `${servicePrefixes.DEFAULT}/app/audio/detail`, params: { id } })

/** Who speaks, by role key. */
export const getTextSpeakers = (audioId: string) =>
  GET<Record<string, string>>({
    url: `${servicePrefixes.DEFAULT}/audio/text:speakers/${encodeURIComponent(audioId)}`,
    isReject: false,
  })

/** The ids of a customer's recordings, the newest first; by `vorId` or by the id in the second module. */
export const getCustomerAudioIds = (
  params: { vorId: string } | { thirdCustomerId: string; trace: 'third' },
) => GET<{ audioIds?: string[] }>({ url: `${servicePrefixes.DEFAULT}/customer/audios`, params })
