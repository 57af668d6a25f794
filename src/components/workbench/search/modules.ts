/** What can be searched, in the order of the tabs: who may, and how. */
import { getCustomerList } from '@/api/customerApi'
import { getFollowList } from '@/api/follow-api'
import { getPankePage } from '@/api/pankeApi'
import { listResourceFiles } from '@/api/resourceFilesApi'
import { searchNotes, searchNoteTexts, searchStaffPage } from '@/api/searchApi'
import type { ListAnswer } from '@/composables/usePagedList'
import { getAllMenus } from '@/qv-base/utils/gutils'
import { buildCustomerSearchParams, normalizeRecordingSearchPage } from './normalize'

export type ModuleKey = 'customer' | 'staff' | 'resource' | 'pank' | 'follow' | 'note' | 'noteText'

interface Query {
  page: number
  size: number
  keyword: string
}
/**
 * One section of the search. Callers pass the same query to each module, and its search function
 * renames the fields for its own endpoint.
 */
export interface SearchModule {
  key: ModuleKey
  label: string
  /** The applications that open it. */
  codes: readonly string[]
  size: number
  /** The field that tells hits apart. */
  id: string
  search(query: Query): Promise<ListAnswer<any>>
}

/** A failed module shows the server's message in its own section. */
const quiet = { isShowToast: 'none' } as const

/**
 * The endpoint answers with a list and a total, so the pages are counted here: 25 hits at 12 a
 * page make 3. Missing data gives an empty list and no pages.
 */
async function searchStaff({ page, size, keyword }: Query) {
  const { data } = await searchStaffPage({ pageNum: page, pageSize: size, keyword }, quiet)
  const total = Number(data?.total) || 0
  // The server's own page size goes first, since the total has to be divided by the size that it
  // really used. A size of 0 gives no pages instead of a division by zero.
  const pageSize = data?.pageSize ?? size
  return {
    content: data?.list ?? [],
    total,
    totalPages: pageSize > 0 ? Math.ceil(total / pageSize) : 0,
  }
}

export const searchModules: readonly SearchModule[] = [
  {
    key: 'customer',
    label: '客户',
    codes: ['APP_CUSTOMER'],
    size: 10,
    id: 'id',
    // The keyword is taken out, and the rest of the query is the page and size.
    search: ({ keyword, ...page }) => getCustomerList(buildCustomerSearchParams(keyword, page), quiet),
  },
  {
    key: 'staff',
    label: '同事',
    codes: ['APP_STAFF', 'APP_CONTACTS'],
    size: 12,
    id: 'userId',
    search: searchStaff,
  },
  {
    key: 'resource',
    label: '知识库',
    codes: ['APP_RESOURCES'],
    size: 12,
    id: 'id',
    // Passes a copy, so the caller's query object stays its own.
    search: query => listResourceFiles({ ...query }, quiet),
  },
  {
    key: 'pank',
    label: '盘客',
    codes: ['APP_VPK'],
    size: 10,
    id: 'eventRecordId',
    // The keyword is called key here, but searchKey in both recording searches.
    search: ({ page, size, keyword }) => getPankePage({ page, size, key: keyword }, quiet),
  },
  {
    key: 'follow',
    label: '跟进',
    codes: ['APP_FOLLOW'],
    size: 10,
    id: 'lastFollowId',
    search: query => getFollowList({ ...query }, quiet),
  },
  {
    key: 'note',
    label: '录音',
    codes: ['APP_GP', 'LUNEX_GP'],
    size: 10,
    id: 'id',
    // Recording hits are completed with the texts that the cards show, whereas those of noteText
    // below are passed on as they come.
    search: async ({ page, size, keyword }) =>
      normalizeRecordingSearchPage(await searchNotes({ page, size, searchKey: keyword }, quiet)),
  },
  {
    key: 'noteText',
    label: '录音原文',
    codes: ['APP_GP', 'LUNEX_GP'],
    size: 10,
    id: 'id',
    search: ({ page, size, keyword }) => searchNoteTexts({ page, size, searchKey: keyword }, quiet),
  },
]

/** The codes of the user's applications, read at each opening. */
const getSearchAppCodes = () => new Set<string>(getAllMenus().map(({ code }) => code))

/**
 * One matching code is enough: APP_CONTACTS alone opens the staff search, and either recording
 * code opens both note and noteText. The filter keeps the order of searchModules, and without a
 * match the list is empty.
 */
export function allowedModules(): SearchModule[] {
  const codes = getSearchAppCodes()
  return searchModules.filter(module => module.codes.some(code => codes.has(code)))
}
