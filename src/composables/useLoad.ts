import { computed, reactive, ref } from 'vue'
import { reportError } from '@/platform/log'
import { dataOf, type DataOf } from '@/qv-base/http/dataOf'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import { loadAgain, useLatest } from './useLatest'
import { useReread, type Apply } from './useReread'

export type LoadStatus = 'loading' | 'failed' | 'empty' | 'ready'

/** What `LoadView` needs to render a load. */
export interface LoadState<T> {
  data: T | undefined
  readonly status: LoadStatus
  /** Message of the last failure, also of a failed refresh; '' otherwise. */
  readonly error: string
  /** The record is gone or not for this user: another try can't help. */
  readonly isRefused?: boolean
  retry(): unknown
}

/** The methods never reject; they resolve to true when this call's response was applied. */
export interface Loader<T, A extends unknown[] = []> extends LoadState<T> {
  /** A request is running, a refresh included. */
  readonly loading: boolean
  /** Drops the current data and shows the skeleton. */
  load(...args: A): Promise<boolean>
  /** Repeats the last `load`. The data stays until the response arrives, and when the request fails. */
  refresh(): Promise<boolean>
  retry(): Promise<boolean>
}

export interface LoadOptions<T> {
  /** By default null, [] and {} are empty. */
  isEmpty?(data: T): boolean
  /** Shown when the failure has no message of its own; "加载失败" by default. */
  fallbackError?: string
  /**
   * Runs whenever a response goes on show, also when the page reads again, e.g. to fill a form. If it throws, the load
   * has failed.
   */
  onLoaded?(data: T): void
  /**
   * Runs after `onLoaded`, but only for the first response to each `load`: for what the page chooses or opens by itself,
   * as reading again must not change what the user has chosen since.
   */
  onFirstLoaded?(data: T): void
}

const hasNoEntries = (data: unknown) =>
  Array.isArray(data)
    ? data.length === 0
    : Object.getPrototypeOf(data) === Object.prototype && Object.keys(data as object).length === 0

/**
 * Loads one record for `LoadView`; the newest request wins.
 * `request` returns a response of `hlv.http` or `serviceGet`, or the data itself, and may throw.
 */
export function useLoad<R, A extends unknown[] = []>(
  request: (...args: A) => Promise<R>,
  options: LoadOptions<NonNullable<DataOf<R>>> = {},
): Loader<NonNullable<DataOf<R>>, A> {
  type T = NonNullable<DataOf<R>>
  const { isEmpty = hasNoEntries, fallbackError, onLoaded, onFirstLoaded } = options
  const { begin } = useLatest()
  const data = ref<T>()
  const loading = ref(false)
  const error = ref('')
  const isRefused = ref(false)
  const hasResponse = ref(false)
  let isFirst = true
  let lastArgs = [] as unknown as A

  const status = computed<LoadStatus>(() => {
    if (data.value != null && !isEmpty(data.value)) return 'ready'
    if (error.value) return 'failed'
    return hasResponse.value ? 'empty' : 'loading'
  })

  /** With `apply` what is on show stays as it is unless a response or a refusal comes. */
  async function runOnce(apply?: Apply) {
    const isLatest = begin()
    if (!apply) {
      loading.value = true
      error.value = ''
      isRefused.value = false
    }
    try {
      const loaded = dataOf(await request(...lastArgs)) ?? undefined
      if (!isLatest()) return false
      const fill = () => {
        if (loaded !== undefined) {
          onLoaded?.(loaded)
          if (isFirst) onFirstLoaded?.(loaded)
          isFirst = false
        }
        data.value = loaded
      }
      if (!apply) fill()
      else if (!apply(fill)) return false
      error.value = ''
      hasResponse.value = true
      return true
    } catch (thrown) {
      if (!isLatest()) return false
      reportError('load', thrown)
      if (apply && !isRefusal(thrown)) return false
      // The change may have removed the record, or given it to somebody else.
      if (apply && !apply(() => (data.value = undefined))) return false
      error.value = failureText(thrown, fallbackError)
      isRefused.value = isRefusal(thrown)
      hasResponse.value = false
      return false
    } finally {
      if (isLatest()) loading.value = false
    }
  }

  let newest = Promise.resolve(true)
  const run = (apply?: Apply) => (newest = runOnce(apply))
  const refresh = () => run()
  function load(...args: A) {
    lastArgs = args
    data.value = undefined
    hasResponse.value = false
    isFirst = true
    return refresh()
  }

  useReread(apply => {
    if (!loading.value && !hasResponse.value && data.value === undefined) return true
    return loadAgain(
      () => newest,
      () => run(loading.value ? undefined : apply),
    )
  }, !!onLoaded)
  return reactive({ data, status, loading, error, isRefused, load, refresh, retry: refresh }) as Loader<T, A>
}
