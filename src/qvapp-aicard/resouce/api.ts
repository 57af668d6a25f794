/*
 * Requests about recording files, their validity, their hits, shared audio and standard rhetoric,
 * with the types of the answers. They are thin wrappers around `GET` and `POST` that return the
 * promise to the caller. `editRecordingValidity` goes further: once the server has accepted the
 * change, it announces it on the app bus.
 */
import type { TranscriptSentence } from '@/api/audioApi'
import type { SaleNote } from '@/api/noteApi'
import type { ListPage } from '@/composables/usePagedList'
import { events } from '@/platform/events'
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/**
 * Only the validity request uses `badgePrefix`; the other paths here start with `prefix`.
 */
const { DEFAULT: prefix, VORANE_AUDIO: badgePrefix } = servicePrefixes

export interface RecordingValidity {
  id: string
  /** 0 invalid, 1 valid. */
  hasValid?: number | string
  invalidReason?: string
}
/**
 * A row can be passed wherever a `RecordingValidity` is expected, but `editRecordingValidity`
 * would then send its other fields along too.
 */
export interface RecordingFile extends SaleNote, RecordingValidity {
  audioName?: string
  userHeadUrl?: { url?: string } | null
  createTime?: string
}

export const getRecordingFilePage = (params: object) =>
  POST<ListPage<RecordingFile>>({ url: `${prefix}/app/audio/page`, params })

export async function editRecordingValidity(params: RecordingValidity) {
  await POST({ url: `${badgePrefix}/audio/edit/valid`, params, isFormatParams: false })
  // Comes after the await, so a rejected request announces nothing, and a listener that reads
  // again does so after the save.
  events.emit('recordingsChanged')
}

/**
 * Only `beginTime` is certain. A reader needs a fallback for a hit without an end, a text or
 * matches.
 */
export interface HitEntry {
  beginTime: number
  endTime?: number
  matches?: string[] | null
  text?: string
  feedback?: unknown
}
/** The places that the pager steps through: those of a keyword, or of an analysis result. */
export interface HitSelection {
  hitItemList?: HitEntry[] | null
  type?: string
  id?: string
  key?: string
  modelId?: string
  val?: string
  audioId?: string
}

/** 0: there is none. */
export const getAdjacentAudios = (audioId: string) =>
  GET<{ pre?: string | number; next?: string | number }>({
    url: `${prefix}/app/audio/adjacent`,
    params: { audioId },
  })

export const getPankeProHits = (params: { valueId: string; bizId?: string; messageId?: string }) =>
  GET<HitSelection[]>({ url: `${prefix}/audio/nlp/panke-pro-hits`, params })

export interface VoiceInfo {
  id?: string
  audioName?: string
  startTime?: string
  endTime?: string
  duration?: number
}
/**
 * Each part may be absent or null, so each needs its own guard.
 */
export interface SharedAudio {
  shareInfo?: (VoiceInfo & { userName?: string; remark?: string }) | null
  userHeadUrl?: { url?: string } | null
  fileUrl?: { url?: string } | null
  transcriptList?: TranscriptSentence[] | null
}
export const getSharedAudio = (params: { audioId: string; token?: string }) =>
  GET<SharedAudio>({ url: `${prefix}/open-api/page/audio-info`, params })

/**
 * Titles nest to any depth; a title without children may have null, an empty list or no field at
 * all.
 */
export interface RhetoricTitle {
  id: string
  rhetoricContext?: string
  children?: RhetoricTitle[] | null
}
const rhetoric = `${prefix}/app/standard/rhetoric`

export const getStandardRhetoricPage = (params: { page: number; size: number }) =>
  GET<ListPage<{ id: string; rhetoricInfoName?: string }>>({ url: `${rhetoric}/page`, params })

export const getStandardRhetoricContextTitle = (id: string) =>
  GET<RhetoricTitle[]>({ url: `${rhetoric}/rhetoric-context-title`, params: { id } })

/**
 * All the fields are required, so the compiler refuses an entry without its recording or its time
 * range.
 */
export const addRhetoricContext = (params: {
  infoId: string
  titleId: string
  audioId: string
  beginTime: number
  endTime: number
  rhetoricContext: string
}) => POST({ url: `${rhetoric}/add-context`, params })
