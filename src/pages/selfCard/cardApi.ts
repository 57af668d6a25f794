/** The salesperson's digital business card. */
import type { PagedList } from '@/api/customerApi'
import { events } from '@/platform/events'
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/**
 * The event carries no data, so a listener that needs the saved card has to fetch it.
 */
declare module '@/platform/events' {
  interface Events {
    businessCardSaved: undefined
  }
}

export type CardId = string | number
/**
 * Each switch is required here, but `BusinessCard` holds a partial or null version, so its readers
 * must cope with a missing switch.
 */
export type CardDisplayConfig = Record<
  | 'showPersonalIntro'
  | 'showProjectIntro'
  | 'showProjectMaterial'
  | 'showAiQa'
  | 'showShareBtn'
  | 'showEvaluateBtn',
  boolean
>
export interface ProjectIntroItem {
  id?: CardId
  title?: string
  content?: string
  sortNo?: number
}
/**
 * One entry of a card's lists, a file or a web link, told apart by `bizType`. `fileId` names the
 * file itself and `id` its row on this card, so the two must not be swapped. The index signature
 * makes every property name compile, so a misspelt field goes unnoticed by the type checker.
 */
export interface CardFile {
  /** The card's own row; 0 for an entry added on the phone. */
  id?: CardId
  /** 1 from the phone, 2 project knowledge base, 3 chat import, 4 personal knowledge base, 5 web link. */
  bizType?: number
  fileId?: CardId
  sortNo?: number
  fileName?: string
  fileType?: string
  fileSize?: number
  source?: string
  sourceCode?: string
  previewUrl?: string
  localKey?: string
  pageTitle?: string
  pageDesc?: string
  pageUrl?: string
  /** The service has several names for a link's fields. */
  [alias: string]: any
}
/**
 * The part of the card that `getCardBasicInfo` fetches alone.
 */
export interface CardBasicInfo {
  userId?: CardId
  name?: string
  mobile?: string
  employmentProjectName?: string
  positionName?: string
  avatarUrl?: string
  wechatQrCodeUrl?: string
  shareImgUrl?: string
}
/**
 * Serves both as the answer of `getBusinessCard` and as the body of `saveBusinessCard`. The lists
 * may be null as well as absent, so default them before looping.
 */
export interface BusinessCard extends CardBasicInfo {
  cardId?: CardId
  tenantId?: CardId
  estateId?: CardId
  avatarFileId?: CardId
  displayConfig?: Partial<CardDisplayConfig> | null
  personalIntroContext?: string
  projectIntroItems?: ProjectIntroItem[] | null
  projectMaterialFiles?: CardFile[] | null
  /** What the card's AI answers from. */
  cardFiles?: CardFile[] | null
  aiQaKnowledgeBases?: CardFile[] | null
}
/**
 * The preview has its switches as fields of its own instead of inside `displayConfig`, so code
 * that reads one shape can't be used on the other.
 */
export interface CardPreview extends Omit<BusinessCard, 'displayConfig' | 'aiQaKnowledgeBases'> {
  showAboutBtn?: boolean
  showShareBtn?: boolean
  showEvaluateBtn?: boolean
  showAiQa?: boolean
  personalIntroTitle?: string
}
export interface CardRatingSummary {
  averageScore?: number
  ratingCount?: number
  latestReviewerAvatars?: string[] | null
}
/**
 * A `score` of 9, for example, is four and a half stars.
 */
export interface CardRating {
  id?: CardId
  raterName?: string
  raterMobile?: string
  raterAvatarUrl?: string
  customerAvatarUrl?: string
  /** Two units a star. */
  score?: number
  comment?: string
  ratingTime?: string
}
export interface CardVisitor {
  id?: CardId
  cardId?: CardId
  cuserId?: string
  anonId?: string
  interactionType?: string
  visitorName?: string
  visitorMobile?: string
  visitorAvatarUrl?: string
  viewCount?: number
  messageCount?: number
  latestQuestion?: string
  visitTime?: string
}
/**
 * Shared by two requests: the visitor list adds page fields to it, the chat history a
 * `clientUserId`.
 */
export interface VisitorQuery {
  groupType?: string
  keyword?: string
  startTime?: string
  endTime?: string
}
export interface CardExchange {
  id?: CardId
  message_id?: CardId
  key?: CardId
  question?: string
  thought?: string
  content?: string
  /** Thinking time in ms. */
  duration?: number
}
export interface SendFileGroup {
  sourceCode?: string
  sourceName?: string
  files?: CardFile[] | null
}
export interface CardSendConfig {
  name?: string
  showPersonalInfo?: boolean | null
  showProjectMaterial?: boolean | null
  showAiAssistant?: boolean | null
  estateFileGroups?: SendFileGroup[] | null
  aiFileGroups?: SendFileGroup[] | null
}
/**
 * Despite their names, `estateFileGroups` and `aiFileGroups` are flat lists of files here.
 * `CardSendConfig` uses the same names for files grouped by source, so its values have to be
 * flattened first.
 */
export interface ShareRecordBody {
  showPersonalInfo: boolean
  showDigitalTwin: boolean
  showProjectMaterial: boolean
  estateFileGroups: CardFile[]
  aiFileGroups: CardFile[]
}
interface Page {
  pageNo: number
  pageSize: number
}

const cards = `${servicePrefixes.CARD}/api/cards`
/**
 * Builds the address and parameters for one card. Encoding keeps the id within its path segment:
 * 'a/b' becomes 'a%2Fb'. The id is sent among the parameters as well, and as `params` is spread
 * after it, a `cardId` in there would replace it.
 */
const request = (cardId: CardId, path: string, params?: object) => ({
  url: `${cards}/${encodeURIComponent(cardId)}${path}`,
  params: { cardId, ...params },
})
/** These steps only prepare the request that follows, so a failure must not stop it. */
const optional = { isShowToast: 'none', isReject: false } as const

/**
 * `cardId` may be missing from the answer, so check it before calling the functions that need one.
 */
export const getMyCard = () => GET<{ cardId?: CardId }>({ url: `${cards}/mine` })
export const getBusinessCard = (cardId: CardId) => GET<BusinessCard>(request(cardId, ''))
/**
 * The event goes out after the request has succeeded; if the request rejects, listeners hear
 * nothing and the error reaches the caller.
 */
export async function saveBusinessCard(params: BusinessCard) {
  await POST({ url: cards, params, isFormatParams: false })
  events.emit('businessCardSaved')
}
/**
 * `optional` keeps a failure from rejecting, so a `catch` at the caller won't notice one; look at
 * the answer if the outcome matters.
 */
export const saveCardAvatar = (cardId: CardId, fileId: CardId) =>
  POST({ ...request(cardId, '/avatar', { fileId }), ...optional, isFormatParams: true })
export const getCardBasicInfo = (cardId: CardId) => GET<CardBasicInfo>(request(cardId, '/basic'))
export const getCardPreview = (cardId: CardId) => GET<CardPreview>(request(cardId, '/preview'))
/**
 * Fetches two of the card's lists without the rest; a caller can pass the option to keep an error
 * toast away.
 */
export const getCardFiles = (cardId: CardId, options?: { isShowToast: 'none' }) =>
  GET<Pick<BusinessCard, 'projectMaterialFiles' | 'cardFiles'>>({ ...request(cardId, '/files'), ...options })

export const getCardRatingSummary = (cardId: CardId) =>
  GET<CardRatingSummary>(request(cardId, '/ratings/summary'))
export const getCardRatingPage = (cardId: CardId, page: Page) =>
  GET<PagedList<CardRating>>(request(cardId, '/ratings/page', page))
export const getCardVisitCounts = (cardId: CardId) =>
  GET<{ groupType?: string; total?: number }[]>(request(cardId, '/visits/counts'))
/**
 * Filters and page fields are sent side by side, next to `cardId`, not nested.
 */
export const getCardVisitors = (cardId: CardId, query: VisitorQuery & Page) =>
  GET<PagedList<CardVisitor>>(request(cardId, '/visits/page', query))
/**
 * Answers with a plain array, unlike the paged visitor and rating lists.
 */
export const getCardChats = (cardId: CardId, query: VisitorQuery & { clientUserId: string }) =>
  GET<CardExchange[]>(request(cardId, '/chats', query))

export const getCardSendConfig = (cardId: CardId) => GET<CardSendConfig>(request(cardId, '/send-config'))
/**
 * The list is wrapped in a `files` field, whereas `createShareRecord` spreads its body beside
 * `cardId`.
 */
export const saveSendFiles = (cardId: CardId, files: CardFile[]) =>
  POST({ ...request(cardId, '/send-files', { files }), ...optional, isFormatParams: false })
export const createShareRecord = (cardId: CardId, body: ShareRecordBody) =>
  POST<{ shareToken?: string }>({ ...request(cardId, '/share-records', body), isFormatParams: false })
