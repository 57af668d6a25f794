/** The IndexedDB database behind the file store. */
import { PhoneError, phoneName } from '../phone'

/**
 * One connection shared by all callers; undefined means that the next call opens a new one.
 */
let opening: Promise<IDBDatabase> | undefined

function open() {
  opening ??= new Promise<IDBDatabase>((resolve, reject) => {
    // With the phoneName 'b' the database is called 'files.b'.
    const asked = indexedDB.open(`files${phoneName && `.${phoneName}`}`, 1)
    asked.onupgradeneeded = () => {
      // Entries in `files` carry their key in `path`; those in `pieces` get a generated number.
      asked.result.createObjectStore('files', { keyPath: 'path' })
      asked.result.createObjectStore('pieces', { autoIncrement: true })
    }
    asked.onsuccess = () => {
      const forget = () => (opening = undefined)
      asked.result.onclose = forget
      // Another connection wants to upgrade or delete the database and would be blocked while this
      // one stays open.
      asked.result.onversionchange = () => {
        forget()
        asked.result.close()
      }
      resolve(asked.result)
    }
    asked.onerror = () => reject(asked.error)
  })
  // A failed opening is not kept, so a later call can try again.
  opening.catch(() => (opening = undefined))
  return opening
}

/**
 * Call it right after making the request, before its events can fire.
 */
export const answer = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

export function asFileError(thrown: unknown) {
  if (thrown instanceof PhoneError) return thrown
  const isFull = (thrown as Partial<Error> | null)?.name === 'QuotaExceededError'
  return isFull
    ? new PhoneError('refused', '手机存储空间不足')
    : new PhoneError('failed', '文件读写失败', 0, thrown)
}

interface Stores {
  files: IDBObjectStore
  pieces: IDBObjectStore
}

/** All of `work` happens or nothing does. It may await only what it asks of the stores. */
export async function inStores<T>(
  mode: IDBTransactionMode,
  work: (stores: Stores) => Promise<T>,
): Promise<T> {
  if (typeof indexedDB === 'undefined') throw new PhoneError('notAvailable', '当前浏览器不支持保存文件')
  const begin = async () => (await open()).transaction(['files', 'pieces'], mode)
  try {
    // A connection that the browser has closed meanwhile is opened again.
    const transaction = await begin().catch(() => ((opening = undefined), begin()))
    // Listens before `work` starts, so that no early abort is missed.
    const over = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve()
      transaction.onabort = () => reject(transaction.error ?? new Error('aborted'))
    })
    // When `work` throws, nobody awaits `over`; this keeps its rejection from being reported as
    // unhandled.
    over.catch(() => {})
    try {
      const done = await work({
        files: transaction.objectStore('files'),
        pieces: transaction.objectStore('pieces'),
      })
      // Requests that succeeded can still be undone by an abort, so the result is returned only
      // after the commit.
      await over
      return done
    } catch (thrown) {
      try {
        // Throws if the transaction has already ended; the first error matters more and is passed
        // on.
        transaction.abort()
      } catch {}
      throw thrown
    }
  } catch (thrown) {
    throw asFileError(thrown)
  }
}
