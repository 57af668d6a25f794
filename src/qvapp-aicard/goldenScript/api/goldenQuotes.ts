/*
 * Sends the requests about golden quotes to one base path: the set-up, tabs, lists, decisions,
 * ratings, rewrites and source consultants. Most functions hand on the answer of the http layer,
 * so callers read `data` themselves; the page request unwraps its answer and fills in an empty
 * list. The status and rating codes here are shared by the queries that select quotes and the
 * requests that change them.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/**
 * Merged into the type map of the events module, so that the name is known wherever that module is
 * used. `undefined` means that the event carries no payload; listeners have to load the quotes
 * anew.
 */
declare module '@/platform/events' {
  interface Events {
    /** The quotes are back in the square. */
    goldenRatingsCleared: undefined
  }
}

export interface GoldenQuote {
  id: string
  content?: string
  goldenType?: string
  goldenTypeName?: string
  goldenScene?: string
  goldenSceneName?: string
  customerOriginal?: string
  useScene?: string
  userId?: string
  userName?: string
  userAvatarUrl?: string
  likeNumber?: number
  dislikeNumber?: number
  /** Set when the manager recommends the quote. */
  goldenRemark?: string
  selected?: boolean
  /** Offsets written by the card stack. */
  x?: number
  /**
   * Both offsets go back to 0 when a decision ends, whether it succeeded or failed.
   */
  y?: number
}
export interface CodeName {
  code: string
  codeName: string
}
export interface SourceConsultant {
  consultantId: string
  name?: string
  avatarUrl?: string
  /**
   * The value 1 ticks the row when the source choice first sees it.
   */
  isChoose?: number
}
export interface GoldenFilter {
  goldenType?: string | null
  goldenScene?: string | null
  /** 1 manager, 2 sales. */
  userType: number
  goldenStatus?: number
  likeStatus?: number
}
/**
 * Holds no ids: the quotes are described by their current status and the two tab filters.
 */
export interface StatusChange {
  currentStatus: number
  afterStatus: number
  type?: string | null
  scene?: string | null
}

export const goldenStatusCodes = { deleted: -1, pending: 0, adopted: 1, eliminated: 2 } as const
/**
 * Disliked is 0, so compare with the code; a truthiness test would take it for no rating.
 */
export const likeStatusCodes = { cleared: -1, disliked: 0, liked: 1 } as const

const base = `${servicePrefixes.VORANE_AUDIO}/app/rhetoric/goldenQuotes`

/**
 * The set-up poll passes 'none' after a failure, so that a run of failures shows one toast.
 */
export const getSourceConfig = (isShowToast: 'error' | 'none') =>
  POST<{ sourceConfigId?: string }>({ url: `${base}/getSourceConfig`, isShowToast })

export const getAnalysisStatusByEstate = (isShowToast: 'error' | 'none') =>
  GET<string>({ url: `${base}/getAnalysisStatusByEstate`, isShowToast })

export const getGoldenTabConfig = () =>
  GET<{ typeList?: CodeName[]; sceneList?: CodeName[] }>({ url: `${base}/getTabConfig` })

export const getTodayUpdateTotal = () =>
  GET<number>({ url: `${base}/getTodayUpdateTotal`, isShowToast: 'none' })

/**
 * Renames `size` for the server: page 2, size 10 and userType 1 are sent as page 2, pageSize 10
 * and userType 1.
 */
export async function getGoldenQuotePage(
  { size, ...query }: GoldenFilter & { page: number; size: number },
  options?: { isShowToast: 'none' },
) {
  const { data } = await POST<{ content?: GoldenQuote[]; total?: number }>({
    url: `${base}/page`,
    params: { ...query, pageSize: size },
    ...options,
  })
  // `total` stays undefined when the server sends none, so callers must not rely on a number.
  return { content: data?.content ?? [], total: data?.total }
}

export const changeAllGoldenStatus = (params: StatusChange) =>
  POST<string>({ url: `${base}/changeAllStatus`, params, isFormatParams: true })

export const updateGoldenStatus = (goldenIds: string[], goldenStatus: number) =>
  POST({ url: `${base}/updateStatus`, params: { goldenIds, goldenStatus }, isFormatParams: true })

export const rateGoldenQuotes = (goldenIds: string[], likeStatus: number) =>
  POST({ url: `${base}/like`, params: { goldenIds, likeStatus } })

export const deleteGoldenQuotes = (goldenIds: string[]) =>
  POST({ url: `${base}/delete`, params: { goldenIds } })

export const getGoldenRewriteCommand = () =>
  POST<{ defaultCommandList?: CodeName[] }>({ url: `${base}/getGoldenRewriteCommand` })

/** Returns the running request, so that the caller can abort it. */
export const goldenContentRewrite = (
  params: { goldenId: string; goldenContent: string; commandCode: string; commandMsg: string },
  callbacks: { success(response: { data?: string }): void; fail(): void },
) => POST({ url: `${base}/goldenContentRewrite`, params, isShowToast: 'none', primitive: true, ...callbacks })

/**
 * Sent as adopted (1) at once, without passing through pending.
 */
export const addUserDefinedGolden = (goldenContent: string, goldenScene: string) =>
  POST({
    url: `${base}/addUserDefinedGolden`,
    params: { goldenContent, goldenScene, goldenStatus: goldenStatusCodes.adopted },
  })

export const getDefinedGoldenTotal = () => GET<number>({ url: `${base}/getDefinedGoldenTotal` })

export const getSourceConsultants = (name: string) =>
  GET<SourceConsultant[]>({ url: `${base}/getSourceConsultants`, params: { name } })

export const saveSourceConsultants = (consultantIds: string[], sourceConfigId?: string) =>
  POST({ url: `${base}/saveSourceConfig`, params: { consultantIds, sourceConfigId }, isFormatParams: true })
