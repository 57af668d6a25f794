/** The records that a template can be checked on, by its scene. */
import { getCustomerList } from '@/api/customerApi'
import { getFollowList } from '@/api/follow-api'
import { getSaleRecordingPage } from '@/api/noteApi'
import { getRecordingCenterPage } from '@/api/recordingCenter'
import { searchStaffPage } from '@/api/searchApi'
import { classifyValidationScene } from '@/api/template-records'
import { failureText } from '@/qv-base/http/failure'
import { firstList, isRecord, type LooseRecord } from '@/utils/looseFields'
import { mapValidationSourceOption, type ValidationSourceOption } from './validationOptions'

export const validationSourcePicked = 'validationSourcePicked'
declare module '@/platform/events' {
  interface Events {
    [validationSourcePicked]: ValidationSourceOption
  }
}

const size = 20

/**
 * Each service names its paging and search fields differently: staff take `pageNum` and
 * `pageSize`, customers take the keyword as `key`. Customers are also the default, and the only
 * request that passes the scene code on.
 */
function requestPage(sceneCode: string, keyword: string, page: number): Promise<{ data: any }> {
  switch (classifyValidationScene(sceneCode)) {
    case 'staff':
      return searchStaffPage({ pageNum: page, pageSize: size, keyword })
    case 'follow':
      return getFollowList({ page, size, keyword })
    case 'note':
      return getSaleRecordingPage({
        page,
        size,
        status: 2,
        sortList: [{ sortField: 'startTime', sortOrder: '' }],
        cusKeyword: keyword,
      })
    case 'meeting':
      return getRecordingCenterPage({
        source: 'backplane',
        businessScene: 'meeting',
        startTime: '1970-01-01 00:00:00',
        keyword,
        page,
        size,
      })
    default:
      return getCustomerList({ page, size, key: keyword, sceneCode })
  }
}

const listFields = ['content', 'records', 'list', 'rows']

/**
 * Looks for a list inside `data` first, then on the answer itself, and last takes the answer as a
 * bare array. Anything else gives an empty list.
 */
const extractListRecords = (answer: any): LooseRecord[] =>
  firstList(answer?.data, ...listFields) ??
  firstList(answer, ...listFields) ??
  (Array.isArray(answer) ? answer : [])

/** 0 when the response doesn't tell. */
export function pageCountOf(data: any): number {
  // Counts may lie in a nested `data` or beside it, so each is read from the inner object first
  // and then from the outer one.
  const inner = data?.data ?? data
  const pages = Number(inner?.totalPages ?? data?.totalPages ?? inner?.pages)
  if (pages > 0) return pages
  const total = Number(inner?.total ?? data?.total)
  // Used when no page count is given: a total of 45 at 20 per page is rounded up to 3. Both
  // numbers must be positive, which also rules out NaN.
  const perPage = Number(inner?.pageSize ?? data?.pageSize ?? inner?.size ?? data?.size)
  return total > 0 && perPage > 0 ? Math.ceil(total / perPage) : 0
}

export async function fetchValidationSourcePage(sceneCode: string, keyword: string, page: number) {
  // A failed request is thrown on as a plain object with a readable `msg`, not as an `Error`.
  const { data } = await requestPage(sceneCode, keyword, page).catch(thrown => {
    throw { msg: failureText(thrown, '获取验证数据失败') }
  })
  const options = extractListRecords(data).map(record => mapValidationSourceOption(sceneCode, record))
  // Options without an id are dropped. Of those sharing an id the last one wins but keeps the
  // first one's place, so a page can hold fewer options than were fetched.
  const byId = new Map(options.filter(({ id }) => id).map(option => [option.id, option]))
  return { totalPages: pageCountOf(data), options: [...byId.values()] }
}

/** The option of a sample record, or of the record that an earlier check ran on. */
export function sampleOption(sceneCode: string, answer: any): ValidationSourceOption | undefined {
  // Accepts a list answer, of which it takes the first record, a single record wrapped in `data`,
  // or the bare record.
  const record = extractListRecords(answer)[0] ?? answer?.data ?? answer
  if (!isRecord(record)) return undefined
  // A stored snapshot is an option already; mapping it again would lose its customer.
  const isOption = record.renderType && isRecord(record.rawData)
  const option = mapValidationSourceOption(sceneCode, isOption ? record.rawData : record)
  // An option without an id can't be checked or told from others, so it counts as no sample.
  return option.id ? option : undefined
}
