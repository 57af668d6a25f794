/** The guided review: its reception, its fields' sources and its record. */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePost } from '@/qv-base/http/serviceRequest'

/**
 * GET and POST take the prefix as part of the url, while serviceGet and servicePost take it as an
 * option of its own.
 */
const prefix = servicePrefixes.PANKE
const sop = '/panke/sop'
/**
 * Ids become path segments, so a slash or question mark inside one must not change the route.
 */
const path = encodeURIComponent

export interface VisitAudio {
  id: string
  duration?: number
  hasVideo?: number
}
/**
 * The visit id and the trace mark travel twice, in the address and in the parameters; keep the two
 * in step.
 */
export const getSopVisitDetail = (visitId: string) =>
  servicePost<{ hasVideo?: number }>({
    prefix,
    url: `${sop}/v3/detail/${path(visitId)}?trace=panke`,
    params: { visitId, trace: 'panke' },
  })
export const getVisitAudios = (visitId: string) =>
  serviceGet<{ audios?: VisitAudio[] | null }>({ url: `/visit/audios/${path(visitId)}`, params: { visitId } })

/**
 * One point of the comparison; its id is what getRhetoricCuts expects as rhetoricId.
 */
export interface RhetoricFeedback {
  id: string
  rhetoricContext?: string
  /** ms */
  rhetoricComparisonProofTime?: number | null
  hasVideo?: number
  children?: { rhetoricContext?: string }[] | null
}
interface CameraClip {
  videoUrl: string
  isHls?: boolean
  audioStatus?: boolean
  location?: string
}
/**
 * Shared by the rhetoric cuts and the audio detail, so a change to its fields touches both.
 */
export interface TranscriptSpan {
  text?: string
  beginTime: number
  endTime: number
  consultantTraces?: CameraClip[] | null
}
export interface RhetoricCut {
  audioId?: string
  url?: string
  beginTime: number
  endTime: number
  haveVideo?: boolean
  transcript?: TranscriptSpan[] | null
}
export const getRhetoricFeedback = (visitId: string) =>
  serviceGet<RhetoricFeedback[]>({
    url: '/standard/rhetoric/rhetoric-comparison-feedback-by-visitId',
    params: { visitId },
  })
/**
 * The cuts come grouped by recording: each entry of detail names the audio and its url, and data
 * holds the cuts, possibly null.
 */
export const getRhetoricCuts = (params: { rhetoricId: string; visitId: string }) =>
  servicePost<{ detail?: { audioId: string; url: string; data?: RhetoricCut[] | null }[] | null }>({
    url: '/standard/rhetoric/rhetoric-comparison/cut',
    params,
  })

export interface GoldenContent {
  id: string
  content?: string
  /** The action on offer: 3 endorse, 4 withdraw. */
  currentUserAcceptCode?: number
  currentUserAcceptRemark?: string
  tags?: string[] | null
}
export const getGoldenContent = (audioId: string) =>
  POST<GoldenContent[]>({ url: `${prefix}/panke/new/sop/getGoldenContentByAudioId`, params: { audioId } })
/**
 * Runs without a toast and with isReject off, unlike the two golden content calls around it, so a
 * caller who cares about failure has to look at the answer.
 */
export const createGoldenAnalysisTask = (visitId: string) =>
  POST({
    url: `${prefix}${sop}/createGoldenAnalysisTask`,
    params: { visitId },
    isReject: false,
    isShowToast: 'none',
  })
/**
 * acceptStatus is the caller's to supply; the content's currentUserAcceptCode names the action on
 * offer.
 */
export const goldenContentAccept = (params: { goldenId: string; acceptStatus: number }) =>
  POST({ url: `${prefix}/panke/new/sop/goldenContentAccept`, params })

export interface TagSearch {
  visitId: string
  fieldId: string
  sopId: string
  tagName: string
  tagValue: string
}
export interface WebPage {
  title?: string
  titleUrl?: string
  content?: string
  logoUrl?: string
  logoName?: string
}
/**
 * The reset flag is required on top of the search itself, so a plain TagSearch doesn't compile
 * here.
 */
export const knowledgeTagSearch = (params: TagSearch & { reset: boolean }) =>
  POST<{ title?: string; content?: string }[]>({ url: `${prefix}/panke/tag/knowledge/search`, params })

/** `taskStatus` 0 and 1: the AI is still working. */
export interface SopText {
  summary?: string | null
  followStrategy?: string | null
  taskStatus?: number | null
  audioDetail?: { duration?: number } | null
}
/**
 * The literal type lets callers silence the toast and nothing else, although the options are
 * spread last over the request.
 */
type Quiet = { isShowToast: 'none' }
/**
 * Builds a reader for one kind of text: "sopSummary" with the id 12 asks for
 * /panke/sop/v2/sopSummary/12 and repeats the id as sopId.
 */
const readText = (name: string) => (sopId: string, options?: Quiet) =>
  servicePost<SopText>({ prefix, url: `${sop}/v2/${name}/${path(sopId)}`, params: { sopId }, ...options })
export const getSopSummary = readText('sopSummary')
export const getSopFollowStrategy = readText('sopFollowStrategy')
/**
 * Formatting of the parameters is off so that an emptied summary is still sent and clears the
 * stored one. The record's id is called id here, but sopId in the strategy's edit.
 */
export const editSopSummary = (id: string, summary: string) =>
  servicePost({ prefix, url: `${sop}/summary/edit`, params: { id, summary }, isFormatParams: false })
export const editSopFollowStrategy = (sopId: string, followStrategy: string) =>
  servicePost({
    prefix,
    url: `${sop}/followStrategy/edit`,
    params: { sopId, followStrategy },
    isFormatParams: false,
  })
export const addSopComment = (params: {
  vorId: string
  commentContent: string
  businessType: number
  businessId: string
}) => POST({ url: `${prefix}${sop}/addComment`, params })

/**
 * Holds the stored value and the proposed one side by side; either can be null.
 */
export interface CoverField {
  fieldId: string
  fieldName: string
  /** 1: the AI's value differs from the stored one. */
  fieldType?: number
  oldFieldValue?: string | null
  newFieldValue?: string | null
  valueId?: string
}
/**
 * The list can be null or absent, so check it before iterating.
 */
export const getSopAllField = (sopId: string, options?: Quiet) =>
  serviceGet<{ taskStatus?: number | null; fieldList?: CoverField[] | null }>({
    prefix,
    url: `${sop}/sop-all-field`,
    params: { sopId },
    ...options,
  })
/**
 * Each entry carries a single fieldValue, so the caller has to choose between the old and the new
 * value. A CoverField passed on unchanged would still compile, since fieldValue is optional, but
 * would carry no value.
 */
export const convertFields = (params: {
  sopId: string
  ignore: boolean
  fieldList: { fieldId: string; fieldName: string; valueId?: string; fieldValue?: string | null }[]
}) => POST({ url: `${prefix}${sop}/convertFields`, params })

/**
 * Contains the prefix already, because it goes to GET and POST directly; the update address is
 * built on it.
 */
const intent = `${prefix}${sop}/v1/options/salesPitchIntent`
export const getSalesPitchIntentOptions = () =>
  GET<{ options?: { value: string; valueId: string }[] | null }>({ url: intent })
/**
 * Expects the valueId of one of the options, not its displayed value.
 */
export const updateSalesPitchIntent = (params: { sopId: string; valueId: string }) =>
  POST({ url: `${intent}/update`, params, isFormatParams: true })

export interface SopAudio {
  fileUrl?: string | null
  /** Seconds. */
  duration?: number
  transcriptList?: TranscriptSpan[] | null
}
/**
 * Both the file's url and the transcript may be null, so a player has to cope with either one
 * missing.
 */
export const getSopAudioDetail = (sopId: string) =>
  serviceGet<SopAudio>({ prefix, url: `${sop}/sop-audio-detail`, params: { sopId } })
