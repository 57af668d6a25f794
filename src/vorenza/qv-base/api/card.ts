/*
 * Gathers the requests behind the salesperson's card: its content, pictures, templates, shared
 * material and visitor figures. Most are fixed endpoints that take their parameters as they come.
 * Uploads share one builder, and requests with an id in the path or query string build their URL
 * at the call, encoding the id first.
 */
import { vrzEndpoint, vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import { type UploadFiles, uploadSubAppFile } from '@/vorenza/qv-base/http/upload'
import { getCurrentIdsSync } from '../utils/gutils'
import type { Id } from '../utils/storage'

/**
 * Serves both as the answer of `newGetCardInfo` and as the body of `newUpdateCardInfo`. Every
 * field is optional, so a reader must allow for a missing one, even `aiCardId`.
 */
export interface AiCardInfo {
  aiCardId?: Id
  saleName?: string
  tenantId?: Id
  saleId?: Id
  estateId?: Id
  salePhone?: string
  saleWx?: string
  post?: string
  avatar?: string
  saleQrCode?: string
  slogan?: string
  signature?: string
  briefTitle?: string
  brief?: string
  /** JSON text of the card's content: a list of items with a `modeType`. */
  attach?: string
}

/** How the card is shared. Some servers have no page for it. */
export interface CardProgram {
  /**
   * Absent where the server has no page to share, so check it before offering the card.
   */
  shareUrl?: string
  title?: string
  imageUrl?: string
}

/** How often one kind of material was shared: 1 article, 2 poster, 3 leaflet, 4 activity. */
export interface MaterialCount {
  type: number
  /**
   * May be missing, so a sum over the kinds needs a default.
   */
  shareCount?: number
}

const { sale, statistics } = vrzServicePrefixes

/**
 * Takes the path first and the files later: `uploadTo('/card/v1/code')` gives a function that
 * uploads to the sale prefix followed by that path, as an image unless told otherwise. Without a
 * type argument the answer is `any`, and the compiler checks nothing about it.
 */
const uploadTo =
  <T = any>(path: string) =>
  (files: UploadFiles, kind = 'image', formData?: Record<string, unknown>) =>
    uploadSubAppFile<T>(sale + path, files, kind, formData)

/** The salesperson's business card and its visitors. */
export const cardApi = {
  // `isReject` comes before the parameters, so a caller that passes parameters must state it as
  // well.
  getCardInfoDetail: (isReject = true, params?: object) =>
    vrzRequest('/api/v3/get-card', 'GET', params, isReject),
  getCardInfo: vrzEndpoint('GET', '/api/v3/get-card'),
  getShareInfo: () => vrzRequest('/api/v3/card-share'),
  visitUvNum: vrzEndpoint('POST', `${statistics}/cdp/v1/sale/uv`),
  visitUserList: vrzEndpoint('POST', `${statistics}/cdp/v1/customer/trends`),
  visitUserListV2: vrzEndpoint('POST', `${statistics}/cdp/v1/sale/uv`),
  setCardAvatar: uploadTo<{ avatar?: string } | null>('/card/v1/avatar'),
  setCardQrcode: uploadTo('/card/v1/code'),
  uploadFile: uploadTo('/card/v1/up-attach-file'),
  uploadFiles: uploadTo('/card/v2/uni-app/upload-attach-files'),
  setSignature: vrzEndpoint('PUT', `${sale}/card/v1/slogan`),
  setWxNumber: vrzEndpoint('PUT', `${sale}/card/v1/wx`),
  setIntroduction: vrzEndpoint('PUT', `${sale}/card/v1/brief`),
  setPost: vrzEndpoint('PUT', `${sale}/card/v1/post`),
  // Both values become path segments. Encoding keeps each in its own segment: an id `a/b` travels
  // as `a%2Fb`.
  deleteMedia: ({ id, type }: { id: Id; type: Id }) =>
    vrzRequest(`${sale}/card/v1/attach/${encodeURIComponent(id)}/${encodeURIComponent(type)}`, 'DELETE'),
  // `opId` is read at each call, so the request follows the ids that are current then.
  getTemplateList: () =>
    vrzRequest(`${sale}/card/v1/default-template/list`, 'GET', { opId: getCurrentIdsSync().opId }),
  // The id goes into the query string although the method is PUT, so it is written into the URL
  // here.
  saveTemplate: (templateId: Id) =>
    vrzRequest(`${sale}/card/v1/default-template?templateId=${encodeURIComponent(templateId)}`, 'PUT'),
  getArticle: vrzEndpoint('POST', `${sale}/ref/v2/ref`),
  getSand: vrzEndpoint('POST', `${sale}/ref/v1/vr/ref`),
  setArticle: vrzEndpoint('POST', `${sale}/ref/v2/add/ref`),
  getServeProject: vrzEndpoint('GET', '/estate/external/v1/estate-share-info'),
  getCard: vrzEndpoint('POST', `${sale}/ref/v1/ai-card/content-count-info`),
  getMaterial: vrzEndpoint<MaterialCount[] | null>('GET', '/my/v1/share-count-info'),
  getTraining: vrzEndpoint<
    { isOpen?: boolean; iconUrl?: string } | null,
    { userId: string; roleCode: string }
  >('GET', '/vorane-edu/qv-edu/mobile/testOpen'),
  newGetCardInfo: vrzEndpoint<AiCardInfo | null>('GET', `${sale}/ai-card/v1/query-card`),
  newUpdateCardInfo: vrzEndpoint<void, AiCardInfo>('PUT', `${sale}/ai-card/v1/update-card`),
  newQueryMiniProgramInfo: vrzEndpoint<CardProgram | null>(
    'GET',
    `${sale}/ai-card/v1/query-mini-program-info`,
  ),
  // The parameter is spelled `aicardId`, unlike `aiCardId` in `AiCardInfo`, so a card object
  // cannot be passed as it is.
  newQueryBrowsingCount: ({ aicardId }: { aicardId: Id }) =>
    vrzRequest<{ browsingCount?: number } | null>(
      `${sale}/ai-card/v1/query-browsing-count/${encodeURIComponent(aicardId)}`,
    ),
}
