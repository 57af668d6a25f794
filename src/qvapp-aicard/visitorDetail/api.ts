/** Requests of the visit pages. */
import type { PagedList } from '@/api/customer/records'
import type { AnalysisModel, PreviewVisitCard } from '@/api/visitor-order'
import type { HitMatch } from '@/components/recording/hits/passages'
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { servicePost } from '@/qv-base/http/serviceRequest'

export interface SaleUser {
  id?: string
  name?: string
  avatar?: { url?: string } | null
}
export interface VisitAudio {
  id: string
  name?: string
  fileId?: { name?: string } | null
  hasValid?: number | boolean
  status?: number
  otherVisitCount?: number
  user?: SaleUser | null
  startTime?: string
  endTime?: string
  /** ms */
  duration?: number
}
/**
 * A card may come without `cardId`. Its content is then requested by `id`, and an `analyze` card
 * with neither uses a configured id.
 */
export interface VisitCard {
  cardId?: string | number
  id?: string | number
  type?: string
  name?: string
}
export type VisitModel = AnalysisModel & { taskStatus?: number }
export interface VisitFacts {
  id?: string
  visitTime?: string
  sourceTypeText?: string
  thirdVisitId?: string
  majorSaleUser?: SaleUser | null
  /**
   * May be out of date once the page is loaded: saving a new assistant starts from the helpers
   * that the server holds by then.
   */
  minorSaleUsers?: SaleUser[] | null
  visitSpecial?: boolean | number
  specialReason?: string
  /**
   * 0 and -1 mean that there is no score, and the header then shows none.
   */
  serviceScore?: number
}
export interface VisitCustomer extends SaleUser {
  phone?: string
  gender?: number
  intentLevelAi?: number | string
}
export interface BadgeVisitDetail {
  visit?: VisitFacts | null
  customer?: VisitCustomer | null
  models?: VisitModel[] | null
  audios?: VisitAudio[] | null
  cards?: VisitCard[] | null
  canEditMajorSale?: boolean
  canEditMinorSales?: boolean
}

export interface SpeechTag {
  speechId?: string
  speechName?: string
  dimensionName?: string
  /** 0: never hit. */
  hasSelected?: number
  /**
   * When this is empty, tapping the label shows its name but looks for no passages.
   */
  matches?: HitMatch[] | null
}
export interface DimensionTags {
  dimensionId?: string
  dimensionName?: string
  speechTags?: SpeechTag[] | null
}
export interface SceneSpeech {
  speechId?: string
  speechName?: string
  execRate?: number
  /** Has model essays. */
  ifHaveRange?: boolean
}
export interface SceneArea {
  areaId?: string
  areaName?: string
  execRate?: number
  /**
   * The longest `speech` list sets the height of the area: three items give 120, while a null
   * `dimension` still gives 40.
   */
  dimension?: { dimensionId?: string; speech?: SceneSpeech[] | null }[] | null
}
/** Which of these fields a card has depends on its type. */
export interface CardContent {
  tags?: SpeechTag[] | null
  /**
   * The total on a `demand` card, which holds even when `tags` is null: a match of 3 shows 3 over
   * an empty list.
   */
  match?: number
  modelId?: string
  models?: AnalysisModel[] | null
  speechTags?: SpeechTag[] | null
  /**
   * `rate` is a fraction, so 0.666 is shown as 67%.
   */
  dimensionReaches?: { name?: string; count?: number; rate?: number }[] | null
  compRate?: number
  /**
   * A `portrait` card counts the dimensions, not their tags: one dimension with two tags gives a
   * total of 1 and a single line joining both names.
   */
  dimensionTags?: DimensionTags[] | null
  labels?: DimensionTags[] | null
  /**
   * The id of a chosen scene goes back as `sceneId` to load the table of that scene.
   */
  scenes?: { id?: string; sceneName?: string }[] | null
  dimensions?: DimensionTags[] | null
  area?: SceneArea[] | null
}
export interface VisitCardData {
  card?: VisitCard
  data?: CardContent | null
}
export interface Essay {
  id?: string
  essay?: string
  essayType?: number
  user?: SaleUser | null
}

/**
 * GET and POST are given the full path here, so the prefix is added first; `servicePost` is handed
 * the bare path.
 */
const url = (path: string) => servicePrefixes.DEFAULT + path

/**
 * A scene card is first requested without `sceneId`, which yields the scenes to choose from, and
 * again with it for each table.
 */
export const getVisitCardData = (params: {
  cardId: unknown
  visitId: string
  modelId?: unknown
  sceneId?: string
}) => GET<VisitCardData>({ url: url('/app/visit/card/data'), params })

/**
 * A visit opened from a chat card is shown to somebody who is not its sale when one of these users
 * is.
 */
export const getAuthorizedUsers = () =>
  GET<{ userId?: string }[]>({ url: url('/organization/user/authorized/list') })

/** The server spells the query key "visiId". */
export const getVisitsSharingAudios = (visitId: string) =>
  GET<PreviewVisitCard[]>({
    url: url(`/app/audio/visit/bind/${encodeURIComponent(visitId)}`),
    params: { visiId: visitId },
  })

export const getEssaysBySpeech = (speechId?: string) =>
  GET<Essay[]>({ url: url('/essayCollect/by-speech'), params: { speechId } })

export const submitIntentFeedback = (params: { visitId: string; reason: string }) =>
  POST({ url: url('/visit/intent-feedback'), params, isFormatParams: true })

export const getCanBindAudios = (params: {
  visitId: string
  page: number
  size: number
  excludeAudioIds: string[]
}) => servicePost<PagedList<VisitAudio>>({ url: '/visit/can-bind-audios', params })

/**
 * Binding and unbinding take the same body, so both name the visit, the models and the recordings
 * concerned.
 */
interface AudioBinding {
  visitId: string
  modelIds: string[]
  audioIds: string[]
}
export const unbindAudios = (params: AudioBinding) => servicePost({ url: '/visit/unbind-audios', params })
export const bindAudios = (params: AudioBinding) => POST({ url: url('/visit/bind-audios'), params })
