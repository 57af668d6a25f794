import { promiseTimeout } from '@vueuse/core'
import { showToast } from '@/platform/dialogs'
import { isUnanswered } from './failure'
import { isOk } from './http'

/** What a page has loaded with `useLoad` or `usePagedList`. */
type ShownList<T> = { refresh(): Promise<unknown> } & (
  { data: readonly T[] | undefined } | { list: readonly T[]; isCompleted: boolean }
)

interface Creation<A extends unknown[], R, T extends object> {
  send(...args: A): Promise<R>
  /** The list in which the new record appears, loaded before the form is sent. Without it a lost request is repeated. */
  list(): ShownList<T> | null | undefined
  /** Whether the record is this user's and holds exactly what these arguments sent. */
  isOwn(record: T, ...args: A): boolean
  /** The field that identifies a record, "id" by default, or a function for records without one. */
  key?: keyof T | ((record: T) => unknown)
  /** The same content may be sent again on purpose, as with comments. What is on show by then is an earlier record. */
  mayRepeat?: boolean
  /**
   * Brings the found record up to date, as the form may have changed since. Without it a changed form creates a record
   * of its own.
   */
  update?(record: T, ...args: A): R | Promise<R>
  /** Returns what stands for the lost answer, where nothing has changed since. */
  found?(record: T): R
}

/** Some clients resolve with the failure, or with a response that holds it. */
const failureIn = (response: unknown) => (response as { error?: unknown } | undefined)?.error ?? response
const gotNoAnswer = (response: unknown) => isUnanswered(failureIn(response))
function hasFailed(response: unknown) {
  const { code } = (failureIn(response) ?? {}) as { code?: unknown }
  return code !== undefined && !isOk(code)
}

function rowsOf<T>(shown: ShownList<T> | null | undefined) {
  if (!shown) return
  if ('data' in shown) return shown.data
  return shown.list.length || shown.isCompleted ? shown.list : undefined
}

/** After a failed request the line is probably bad, and the user waits. */
const patience = 10_000

/**
 * Creates a record that must not be stored twice. When the request gets no answer, the record counts as created only if
 * it is new in a list that was loaded before. Whatever can't be proven is sent again at the next tap: people see and
 * delete what stands there twice, but not what is missing.
 * Resolves to undefined for a record that was found, unless `update` or `found` returns something.
 */
export function createdOnce<A extends unknown[], R, T extends object>(
  creation: Creation<A, R, T> &
    (Required<Pick<Creation<A, R, T>, 'update'>> | Required<Pick<Creation<A, R, T>, 'found'>>),
): (...args: A) => Promise<R>
export function createdOnce<A extends unknown[], R, T extends object>(
  creation: Creation<A, R, T>,
): (...args: A) => Promise<R | undefined>
export function createdOnce<A extends unknown[], R, T extends object>({
  send,
  list,
  isOwn,
  key = 'id' as keyof T,
  mayRepeat,
  update,
  found,
}: Creation<A, R, T>): (...args: A) => Promise<R | undefined> {
  const idOf = (record: T) => (typeof key === 'function' ? key(record) : record[key])
  /** What was sent without an answer, and the ids that the list had before. */
  let lost: { sent: A; known: unknown[] | undefined }[] = []
  /** Found after a lost answer, and not brought up to date yet. */
  let made: T | undefined
  /** The list on show when a record was created: it lacks that record until it is loaded again. */
  let outdated: readonly T[] | undefined

  function idsOnShow() {
    const rows = rowsOf(list())
    return rows && rows !== outdated ? rows.map(idOf) : undefined
  }
  async function findLost(args: A) {
    await list()?.refresh()
    return rowsOf(list())?.find(row =>
      lost.some(
        ({ sent, known }) =>
          known?.includes(idOf(row)) === false &&
          isOwn(row, ...sent) &&
          // What has changed since would never be sent.
          (update || JSON.stringify(sent) === JSON.stringify(args)),
      ),
    )
  }
  async function look(args: A) {
    if (!lost.some(({ known }) => known)) return
    return Promise.race([findLost(args), promiseTimeout(patience)]).catch(() => undefined)
  }

  async function settle(record: T, args: A) {
    // The failure on show is no longer true.
    showToast('')
    lost = []
    if (!update) return found?.(record)
    made = record
    const response = await update(record, ...args)
    if (!hasFailed(response)) made = undefined
    return response
  }

  return async (...args) => {
    if (mayRepeat && lost.length) lost = [{ sent: args, known: idsOnShow() }]
    const earlier = made ?? (await look(args))
    if (earlier) return settle(earlier, args)
    const rows = rowsOf(list())
    const known = idsOnShow()
    let failure: { thrown: unknown } | undefined
    const response = await send(...args).catch((thrown: unknown) => {
      failure = { thrown }
    })
    if (gotNoAnswer(failure ? failure.thrown : response)) {
      lost.push({ sent: JSON.parse(JSON.stringify(args)) as A, known })
      const record = await look(args)
      if (record) return settle(record, args)
    } else {
      lost = []
      if (!failure && !hasFailed(response)) outdated = rows
    }
    if (failure) throw failure.thrown
    return response as R
  }
}
