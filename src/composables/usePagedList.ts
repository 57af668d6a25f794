import { reactive, toRaw } from 'vue'
import { reportError } from '@/platform/log'
import { listOf, sentLength } from '@/qv-base/http/dataOf'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import { loadAgain, useLatest } from './useLatest'
import { useReread } from './useReread'

/** One page of a list. Without `totalPages` and `hasMore` a short page is the last. */
export interface ListPage<T> {
  content?: T[]
  totalPages?: number | string
  total?: number | string
  hasMore?: boolean
  /** Passed to the next request. */
  cursor?: unknown
}
/** A page, or a `serviceGet` response with a page as its data. */
export type ListAnswer<T> =
  ListPage<T> | undefined | { error?: unknown; data?: ListPage<T> | null; result?: unknown }

export type ListQuery<P> = { page: number; size: number; cursor?: unknown } & P

interface ListRecord<T = unknown, P = Record<string, unknown>> {
  list: T[]
  loading: boolean
  isCompleted: boolean
  total: number
  /** Why the last load failed, in the server's words; '' after a success. */
  error: string
  /** That record is gone or not for this user: another try can't help. */
  isRefused: boolean
  /** The current query; `page` is the last page loaded. */
  params: ListQuery<P>
  showCompletedText: boolean
  showCompletedIfLimitCount: number
}

export interface PagedRecord<T, P = Record<string, any>> extends ListRecord<T, P> {
  /** Empties the list and loads page 1. `params` replaces the previous query; `options.params` still applies. */
  reset(params?: Partial<P>): Promise<boolean>
  /** Reloads page 1. The rows stay until the response arrives, and when the request fails. */
  refresh(): Promise<boolean>
  /** Loads the next page, or the same page again after a failure. */
  loadMore(): Promise<boolean>
  /** Repeats the last load. */
  retry(): Promise<boolean>
  /** Reloads every page loaded so far and swaps the rows in at once. */
  rebuild(): Promise<boolean>
  /** Silently reloads only the pages that hold the rows from index `from` to `to`. */
  renew(from: number, to: number): Promise<boolean>
  /** Merges `row` into the row with the same key. */
  update(row: Partial<T>): boolean
  /** Puts the result of `change` in the place of the row with that key. */
  replace(key: unknown, change: (row: T) => T): boolean
  remove(key: unknown): boolean
}

export interface PagedListOptions<P> {
  size?: number
  /** The field that identifies a row; "id" by default. */
  key?: string
  /** Part of every query; a function is called for each request. */
  params?: Partial<P> | (() => Partial<P>)
  showCompletedText?: boolean
  showCompletedIfLimitCount?: number
  /** Shown when the failure has no message of its own; "加载失败" by default. */
  fallbackError?: string
}

const isAnswer = (answer: any): answer is { error?: unknown; data?: unknown } =>
  !('content' in answer) && ('error' in answer || 'data' in answer)

/** A list that is loaded page by page. Every load resolves to whether it succeeded. */
export function usePagedList<T = any, P extends object = Record<string, any>>(
  load: (query: ListQuery<P>) => Promise<ListAnswer<T>>,
  options: PagedListOptions<P> = {},
): PagedRecord<T, P> {
  const { key = 'id' } = options
  const { begin } = useLatest()
  const fixed = () => (typeof options.params === 'function' ? options.params() : options.params)
  const keyOf = (row: unknown) => (row as Record<string, unknown> | null)?.[key] ?? undefined

  let query: Partial<P> = {}
  let arrived = 0
  let cursor: unknown
  /** Some services have a page size of their own. */
  let longestPage = 0
  /** Keys of the rows removed or changed since the last response. Each may have left the server's list. */
  let touched: string[] = []
  /** Changes made during the running load, whose response may be older. */
  let updates: (() => boolean)[] = []
  /** The last load, for `retry`. */
  let latestLoad: (() => Promise<boolean>) | undefined
  let newest = Promise.resolve(true)
  /** The user scrolled to the end during a refresh. */
  let isMoreWanted = false
  let lastRenewal = 0
  /** The number of the newest `renew` call that a row's content accounts for. */
  const versions = new WeakMap<object, number>()

  const paramsAt = (page: number) =>
    ({ size: options.size ?? 10, ...fixed(), ...query, page }) as ListQuery<P>

  async function ask(page: number, from: unknown): Promise<ListPage<T>> {
    const asked = paramsAt(page)
    if (from !== undefined) asked.cursor = from
    const answer = (await load(asked)) ?? {}
    // A failure may have no error value.
    if (isAnswer(answer) && (answer.error || !answer.data)) throw answer.error ?? ''
    const data = (isAnswer(answer) ? answer.data : answer) as ListPage<T>
    longestPage = Math.max(longestPage, sentLength(data.content))
    return data
  }

  function isLast(page: number, answer: ListPage<T>): boolean {
    const { size } = paramsAt(page)
    const rows = sentLength(answer.content)
    const pages = Number(answer.totalPages)
    if (pages > 0) return page >= pages
    if (answer.hasMore !== undefined) return !answer.hasMore || (!rows && answer.cursor === undefined)
    const total = Number(answer.total)
    // A service may send shorter pages than it was asked for.
    if (total > 0 && rows) return page * Math.min(size, longestPage) >= total
    return rows < size
  }

  /** Appends rows to `list`; one that is already listed is replaced in place. Returns the number of new rows. */
  function append(list: T[], rows: T[]): number {
    const places = new Map((toRaw(list) as T[]).map((row, index) => [keyOf(row), index]))
    const keys = rows.map(keyOf)
    const tellsApart = !keys.includes(undefined) && new Set(keys).size === keys.length
    const fresh = rows.filter((row, index) => {
      const place = tellsApart ? places.get(keys[index]) : undefined
      if (place !== undefined) list[place] = row
      return place === undefined
    })
    list.push(...fresh)
    return fresh.length
  }

  /** `known`: how many touched rows the response accounts for. */
  function settle(page: number, answer: ListPage<T>, known: number) {
    arrived = page
    cursor = answer.cursor
    touched = touched.slice(known)
    for (const apply of updates) apply()
    record.params = paramsAt(page)
    record.total = Number(answer.total) || 0
    record.isCompleted = isLast(page, answer)
  }

  /** Runs a load that supersedes all earlier ones. */
  const run = (...args: Parameters<typeof runOnce>) => (newest = runOnce(...args))
  async function runOnce(work: (isLatest: () => boolean) => Promise<void>, again: () => Promise<boolean>) {
    const isLatest = begin()
    latestLoad = again
    isMoreWanted = false
    updates = []
    record.loading = true
    record.error = ''
    try {
      await work(isLatest)
      return isLatest()
    } catch (thrown) {
      if (!isLatest()) return false
      reportError('a list page', thrown)
      record.error = failureText(thrown, options.fallbackError)
      record.isRefused = isRefusal(thrown)
      isMoreWanted = false
      return false
    } finally {
      if (isLatest()) {
        record.loading = false
        if (isMoreWanted) void loadMore()
      }
    }
  }

  function firstPages(pages: number, again: () => Promise<boolean>) {
    return run(async isLatest => {
      for (;;) {
        const known = touched.length
        const hasLostRow = () => touched.slice(known).some(key => placeOf(key) < 0)
        const rows: T[] = []
        let answer: ListPage<T> = {}
        let page = 0
        do {
          answer = await ask(++page, answer.cursor)
          if (!isLatest()) return
          append(rows, listOf(answer.content))
        } while (!hasLostRow() && page < pages && !isLast(page, answer))
        // A row was removed meanwhile: the responses may still hold it, and later pages have shifted. Start again.
        if (hasLostRow()) continue
        record.list = rows
        return settle(page, answer, known)
      }
    }, again)
  }

  function reset(params?: Partial<P>) {
    if (params) query = { ...params }
    arrived = 0
    cursor = undefined
    Object.assign(record, { list: [], total: 0, isCompleted: false, params: paramsAt(1) })
    return firstPages(1, loadMore)
  }

  const refresh = () => firstPages(1, refresh)

  async function loadMore(): Promise<boolean> {
    if (record.loading) isMoreWanted ||= latestLoad !== loadMore
    if (record.loading || record.isCompleted) return false
    return run(async isLatest => {
      const newest = arrived
      let news = 0
      let before = JSON.stringify(cursor)
      while (!news && !record.isCompleted) {
        const known = touched.length
        const back = cursor === undefined ? Math.ceil(new Set(touched).size / record.params.size) : 0
        const page = Math.max(1, arrived + 1 - back)
        const answer = await ask(page, cursor)
        if (!isLatest()) return
        // A row may have left meanwhile, so that this page starts after the one that moved up.
        if (cursor === undefined && touched.length > known) continue
        const rows = listOf(answer.content)
        news = append(record.list, rows)
        // New rows at the top can fill a page with listed ones, but never two pages with the same ones.
        const place = JSON.stringify(answer.cursor ?? rows.map(keyOf))
        const isStuck = !news && page > arrived && place === before
        before = place
        settle(isStuck ? newest : page, answer, known)
        // The server would send its last page for ever.
        record.isCompleted ||= isStuck
        if (!sentLength(answer.content)) break
      }
    }, loadMore)
  }

  const rebuild = (): Promise<boolean> => firstPages(Math.max(1, arrived), rebuild)

  /** A next page leaves the rows that are there alone, while any other load replaces them. */
  const isNextPageLoading = () => record.loading && latestLoad === loadMore

  async function renew(from: number, to: number): Promise<boolean> {
    if (record.loading && !isNextPageLoading()) return false
    const size = longestPage || record.params.size
    const rows = toRaw(record.list) as T[]
    const renewal = ++lastRenewal
    const first = Math.floor(from / size) + 1
    const last = Math.min(Math.floor(to / size) + 1, arrived)
    const news: T[] = []
    try {
      for (let page = first; page <= last; page++) {
        const answer = await ask(page, undefined)
        // The load of a page that was closed meanwhile returns false and leaves `loading` set.
        while (isNextPageLoading() && (await newest)) continue
        if (toRaw(record.list) !== rows || record.loading) return false
        news.push(...listOf(answer.content))
        record.total = Number(answer.total) || 0
      }
    } catch (thrown) {
      reportError('rows on show', thrown)
      return false
    }
    const held = rows.slice((first - 1) * size, last * size)
    const isSameOrder = held.length === news.length && held.every((row, at) => keyOf(row) === keyOf(news[at]))
    if (!isSameOrder && arrived <= 3) return rebuild()
    if (!isSameOrder && last === 1) return refresh()
    // Rows missing here have left or moved up, and so may the first rows of the next page.
    const keys = news.map(keyOf)
    touched.push(...held.filter(row => !keys.includes(keyOf(row))).map(row => String(keyOf(row))))
    for (const row of news) {
      const at = placeOf(keyOf(row))
      // A row that the user or a later call has changed meanwhile is newer than this response.
      if (at < 0 || (versions.get(rows[at] as object) ?? 0) >= renewal) continue
      versions.set(row as object, renewal)
      record.list[at] = row
    }
    return true
  }

  function changeRow(id: unknown, change: (at: number) => void): boolean {
    function apply() {
      const at = placeOf(id)
      if (at < 0) return false
      change(at)
      versions.set(toRaw(record.list[at]) as object, lastRenewal)
      return true
    }
    if (record.loading) updates.push(apply)
    if (!apply()) return false
    touched.push(String(id))
    return true
  }
  const update = (row: Partial<T>) =>
    changeRow(keyOf(row), at => Object.assign(record.list[at] as object, row))
  const replace = (id: unknown, change: (row: T) => T) =>
    changeRow(id, at => (record.list[at] = change(record.list[at])))

  function remove(id: unknown): boolean {
    const at = placeOf(id)
    if (at < 0) return false
    record.list.splice(at, 1)
    record.total = Math.max(0, record.total - 1)
    touched.push(String(id))
    // A list this short can't scroll, so nothing else would load the next page.
    if (record.list.length < record.params.size) void loadMore()
    return true
  }

  const placeOf = (id: unknown) =>
    id === undefined ? -1 : (toRaw(record.list) as T[]).findIndex(row => String(keyOf(row)) === String(id))

  useReread(() => !latestLoad || loadAgain(() => newest, rebuild))

  const record = reactive({
    list: [],
    loading: false,
    isCompleted: false,
    total: 0,
    error: '',
    isRefused: false,
    params: paramsAt(1),
    showCompletedText: options.showCompletedText ?? true,
    showCompletedIfLimitCount: options.showCompletedIfLimitCount ?? 10,
    reset,
    refresh,
    loadMore,
    retry: () => (latestLoad ?? loadMore)(),
    rebuild,
    renew,
    update,
    replace,
    remove,
  }) as PagedRecord<T, P>
  return record
}
