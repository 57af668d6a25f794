import { PhoneError } from '../phone'
import { phoneName } from '../storage'

/**
 * Files in pieces, each a Blob: reading joins them without looking inside, so that a part of a large file goes out
 * as fast as the browser can send, and a growing file is appended to without writing it anew.
 */
export interface Entry {
  path: string
  size: number
  type: string
  changed: number
  pieces: { id: number; size: number }[]
}

/** Reading costs by the piece, not by its size. */
const pieceSize = 32 * 1024 * 1024

let opening: Promise<IDBDatabase> | undefined

function open() {
  opening ??= new Promise<IDBDatabase>((resolve, reject) => {
    const asked = indexedDB.open(`files${phoneName && `.${phoneName}`}`, 1)
    asked.onupgradeneeded = () => {
      asked.result.createObjectStore('files', { keyPath: 'path' })
      asked.result.createObjectStore('pieces', { autoIncrement: true })
    }
    asked.onsuccess = () => {
      const forget = () => (opening = undefined)
      asked.result.onclose = forget
      asked.result.onversionchange = () => {
        forget()
        asked.result.close()
      }
      resolve(asked.result)
    }
    asked.onerror = () => reject(asked.error)
  })
  opening.catch(() => (opening = undefined))
  return opening
}

const answer = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

function asFileError(thrown: unknown) {
  if (thrown instanceof PhoneError) return thrown
  const { name = '', message = String(thrown) } = (thrown ?? {}) as Partial<Error>
  if (name === 'QuotaExceededError') return new PhoneError('failed', '手机存储空间不足')
  return new PhoneError('failed', `文件读写失败：${message}`)
}

interface Stores {
  files: IDBObjectStore
  pieces: IDBObjectStore
}

/** All of `work` happens or nothing does. It may await only what it asks of the stores. */
async function inStores<T>(mode: IDBTransactionMode, work: (stores: Stores) => Promise<T>): Promise<T> {
  if (typeof indexedDB === 'undefined') throw new PhoneError('notAvailable', '当前浏览器不支持保存文件')
  const begin = async () => (await open()).transaction(['files', 'pieces'], mode)
  try {
    // A connection that the browser has closed meanwhile is opened again.
    const transaction = await begin().catch(() => ((opening = undefined), begin()))
    const over = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve()
      transaction.onabort = () => reject(transaction.error ?? new Error('aborted'))
    })
    over.catch(() => {})
    try {
      const done = await work({
        files: transaction.objectStore('files'),
        pieces: transaction.objectStore('pieces'),
      })
      await over
      return done
    } catch (thrown) {
      try {
        transaction.abort()
      } catch {}
      throw thrown
    }
  } catch (thrown) {
    throw asFileError(thrown)
  }
}

const missing = (path: string) => new PhoneError('notFound', `文件不存在：${path}`)
const blobOf = (pieces: IDBObjectStore, id: number) => answer<Blob>(pieces.get(id))

/** The bytes [from, to) of a file as its pieces, cut where they reach over. */
async function slices(pieces: IDBObjectStore, entry: Entry, from: number, to: number) {
  let start = 0
  const wanted = entry.pieces
    .map(piece => ({ ...piece, start: (start += piece.size) - piece.size }))
    .filter(piece => piece.start < to && piece.start + piece.size > from)
  return Promise.all(
    wanted.map(async ({ id, start, size }) => {
      const blob = await blobOf(pieces, id)
      return start >= from && start + size <= to ? blob : blob.slice(Math.max(0, from - start), to - start)
    }),
  )
}

async function add(pieces: IDBObjectStore, data: Blob) {
  const added: Entry['pieces'] = []
  for (let at = 0; at < data.size; at += pieceSize) {
    const piece = data.size > pieceSize ? data.slice(at, at + pieceSize) : data
    added.push({ id: (await answer(pieces.add(piece))) as number, size: piece.size })
  }
  return added
}

/**
 * Takes back the last pieces that are no larger than what comes, as a binary counter carries: a recording that
 * grows by the second keeps a dozen pieces and rewrites each byte about as often.
 */
async function joinEnd(pieces: IDBObjectStore, entry: Entry, data: Blob) {
  const parts = [data]
  let { size } = data
  for (
    let last = entry.pieces.at(-1);
    last && last.size <= size && last.size + size <= pieceSize;
    last = entry.pieces.at(-1)
  ) {
    parts.unshift(await blobOf(pieces, last.id))
    size += last.size
    pieces.delete(last.id)
    entry.pieces.pop()
  }
  return parts.length > 1 ? new Blob(parts) : data
}

export const store = {
  entry: (path: string) =>
    inStores('readonly', async ({ files }) => {
      const entry = await answer<Entry | undefined>(files.get(path))
      if (!entry) throw missing(path)
      return entry
    }),

  /** Every file whose path begins so. */
  entries: (start: string) =>
    inStores('readonly', ({ files }) =>
      answer<Entry[]>(files.getAll(IDBKeyRange.bound(start, `${start}\uffff`))),
    ),

  read: (path: string, from = 0, to = Infinity) =>
    inStores('readonly', async ({ files, pieces }) => {
      const entry = await answer<Entry | undefined>(files.get(path))
      if (!entry) throw missing(path)
      return new Blob(await slices(pieces, entry, from, Math.min(to, entry.size)), { type: entry.type })
    }),

  write: (path: string, data: Blob, type: string, at?: number) =>
    inStores('readwrite', async ({ files, pieces }) => {
      const old = await answer<Entry | undefined>(files.get(path))
      const entry: Entry = { path, size: 0, type: type || old?.type || '', changed: Date.now(), pieces: [] }
      if (at === undefined || !old) {
        if (at) throw new PhoneError('failed', `文件写入位置无效：${path}`)
        for (const { id } of old?.pieces ?? []) pieces.delete(id)
        entry.pieces = await add(pieces, data)
      } else if (at === old.size) {
        entry.pieces = old.pieces
        const end = await joinEnd(pieces, entry, data)
        entry.pieces = [...entry.pieces, ...(await add(pieces, end))]
      } else {
        if (at > old.size) throw new PhoneError('failed', `文件写入位置无效：${path}`)
        let whole = 0
        const kept = old.pieces.filter(piece => (whole += piece.size) <= at)
        const start = kept.reduce((sum, piece) => sum + piece.size, 0)
        const end = at + data.size
        const parts = [
          ...(await slices(pieces, old, start, at)),
          data,
          ...(await slices(pieces, old, end, old.size)),
        ]
        for (const { id } of old.pieces.slice(kept.length)) pieces.delete(id)
        entry.pieces = [...kept, ...(await add(pieces, new Blob(parts)))]
      }
      entry.size = entry.pieces.reduce((sum, piece) => sum + piece.size, 0)
      files.put(entry)
      return entry
    }),

  remove: (path: string) =>
    inStores('readwrite', async ({ files, pieces }) => {
      const entry = await answer<Entry | undefined>(files.get(path))
      for (const { id } of entry?.pieces ?? []) pieces.delete(id)
      files.delete(path)
      return !!entry
    }),
}
