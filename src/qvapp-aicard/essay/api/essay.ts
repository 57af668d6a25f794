/*
 * Defines the data of the essay pages and sends their requests. The types describe essays,
 * contributions and the speeches that can receive them, and the option lists give the states a
 * user can filter by. Storing a reading or a commit also emits an event, so a list can reload even
 * if the page that sent the request is gone.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import type { ListPage } from '@/composables/usePagedList'
import { events } from '@/platform/events'

/**
 * Merges the two events into the shared event map, which lets `emit` check their names. Neither
 * carries a payload.
 */
declare module '@/platform/events' {
  interface Events {
    /** The user's list of contributions is out of date. */
    essaysContributed: undefined
    /** The user's reading of an essay was stored. */
    essayStudied: undefined
  }
}

export interface EssayPath {
  modelName?: string
  dimensionName?: string
  speechName?: string
}
export interface EssayAuthor {
  userId?: string
  avatar?: { url?: string } | null
}
export interface EssayRecord extends EssayPath, EssayAuthor {
  essayId: string
  essay?: string
  /** 1 standard, otherwise collected. */
  essayType?: number
  studyStatus?: number
}
export interface EssayDetail extends EssayRecord {
  audioUrl?: string
  studyUserList?: (EssayAuthor & { userName?: string; audioUrl?: string })[] | null
}
export interface EssayContribution extends EssayPath, EssayAuthor {
  essayId: string
  essay?: string
  status?: number
  createTime?: string
}
export interface CollectSpeech extends EssayPath {
  speechId: string
  standardEssayList?: (string | null)[] | null
}
/**
 * `essayArr` and `essayList` hold the same trimmed texts in the same order; `nums` is the length
 * of its text.
 */
export interface EssayCommitItem extends CollectSpeech {
  essayArr: { essay: string; nums: number }[]
  essayList: string[]
}
export type EssayModelTree = {
  modelId: string
  modelName: string
  dimensionInfos?:
    | {
        dimensionId: string
        dimensionName: string
        speechInfos?: { speechId: string; speechName: string }[] | null
      }[]
    | null
}[]
type OptionId = string | number
/**
 * Null means that a field doesn't restrict the list. Test for null and not for a falsy value,
 * since 0 is a real study status.
 */
export interface EssayFilter {
  modelId: OptionId | null
  dimensionId: OptionId | null
  speechId: OptionId | null
  studyStatus: OptionId | null
}
export interface FilterOption {
  id: OptionId
  label: string
}
export interface EssayQuery extends Partial<EssayFilter>, Pick<ListPage<unknown>, 'total' | 'totalPages'> {
  page: number
  size: number
}

/**
 * Id 3 must stay equal to the id of the status entry in `allOptions`, which is how the filter
 * recognises "all" and sends null for it.
 */
export const essayStudyStatus: FilterOption[] = [
  { id: 0, label: '未学' },
  { id: 1, label: '已学' },
  { id: 2, label: '禁用' },
  { id: 3, label: '全部状态' },
]
/**
 * Uses the same id 3 for "all", so both lists work with one filter. The other ids mean something
 * else here: 1 is 已采, not 已学.
 */
export const contributionStatus: FilterOption[] = [
  { id: -1, label: '禁用' },
  { id: 0, label: '待处理' },
  { id: 1, label: '已采纳' },
  { id: 2, label: '不采纳' },
  { id: 3, label: '全部状态' },
]
export const maxEssayLength = 500

const prefix = servicePrefixes.DEFAULT
const quiet = { isShowToast: 'none' } as const

export const getEssayPage = (params: EssayQuery) =>
  POST<ListPage<EssayRecord>>({ url: `${prefix}/app/essay/page`, params, ...quiet })

export const getEssayModelTree = () => GET<EssayModelTree>({ url: `${prefix}/essayCollect/model/selector` })

/**
 * Encoding keeps an id with a slash or a question mark inside its own path segment.
 */
export const getEssayDetail = (essayId: string) =>
  GET<EssayDetail>({ url: `${prefix}/app/essay/detail/${encodeURIComponent(essayId)}`, params: { essayId } })

/**
 * The event follows the awaited request, so a rejected request emits nothing and no list reloads
 * for a reading that wasn't stored.
 */
export async function submitEssayStudy(params: { essayId: string; fileId: string; duration: number }) {
  await POST({ url: `${prefix}/app/essay/study`, params, isFormatParams: true })
  events.emit('essayStudied')
}

export const getContributionCounts = () =>
  POST<{ contributedNum?: number; acceptedNum?: number }>({
    url: `${prefix}/app/essay/contribute/stat`,
    ...quiet,
  })

/**
 * The filter keeps the chosen state in `studyStatus` for both lists, while this request also needs
 * it as `status`. Choosing 待处理 sends 0 in both fields.
 */
export const getContributionPage = (query: EssayQuery) =>
  POST<ListPage<EssayContribution>>({
    url: `${prefix}/app/essay/contribute/page`,
    params: { ...query, status: query.studyStatus },
    ...quiet,
  })

export const editContribution = (params: { essay: string; essayId: string }) =>
  POST({ url: `${prefix}/app/essay/contribute/edit`, params, isFormatParams: false })

export const getCollectSpeeches = () =>
  GET<CollectSpeech[]>({ url: `${prefix}/essayCollect/speech/essays`, ...quiet })

/**
 * Emits after the server has answered, because a list that reloads earlier could miss the new
 * essays.
 */
export async function commitEssays(essayCollectCommitInfos: EssayCommitItem[]) {
  await POST({ url: `${prefix}/essayCollect/commit`, params: { essayCollectCommitInfos } })
  events.emit('essaysContributed')
}
