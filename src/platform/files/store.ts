import { PhoneError } from '../phone'
import { answer, asFileError, inStores } from './database'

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

/** Files straight from the picker cannot contain stored Blobs, and may be too large to copy. */
export const pickedFiles = new WeakSet<Blob>()

/** False in private WebKit windows, which store no Blob at all: pieces are plain bytes there. */
let storesBlobs = true

const missing = (path: string) => new PhoneError('notFound', '文件不存在', 0, path)
const sizeOf = (pieces: Entry['pieces']) => pieces.reduce((sum, piece) => sum + piece.size, 0)

/** The bytes [from, to) of a file as its pieces, cut where they reach over. */
async function slices(pieces: IDBObjectStore, entry: Entry, from: number, to: number) {
  let start = 0
  const wanted = entry.pieces
    .map(piece => ({ ...piece, start: (start += piece.size) - piece.size }))
    .filter(piece => piece.start < to && piece.start + piece.size > from)
  return Promise.all(
    wanted.map(async ({ id, start, size }) => {
      const stored = await answer<Blob | ArrayBuffer>(pieces.get(id))
      const blob = stored instanceof Blob ? stored : new Blob([stored])
      return start >= from && start + size <= to ? blob : blob.slice(Math.max(0, from - start), to - start)
    }),
  )
}

/**
 * The pieces that a write at `at` leaves untouched. An append also takes back the last pieces that are no larger than
 * what comes, as a binary counter carries: a growing recording keeps a dozen pieces and rewrites each byte as often.
 */
function keptPieces(old: Entry, at: number, size: number) {
  let end = 0
  const kept = old.pieces.filter(piece => (end += piece.size) <= at)
  if (at < old.size) return kept
  for (let last = kept.at(-1); last && last.size <= size && last.size + size <= pieceSize; last = kept.at(-1))
    size += kept.pop()!.size
  return kept
}

/** Reads what a write replaces: returns the pieces that stay, and all the bytes that follow them. */
const planWrite = (path: string, data: Blob, at: number) =>
  inStores('readonly', async ({ files, pieces }) => {
    const old = await answer<Entry | undefined>(files.get(path))
    if (at > (old?.size ?? 0)) throw new PhoneError('failed', '文件读写失败', 0, `beyond the end of ${path}`)
    if (!old) return { old, kept: [], rest: data }
    const kept = keptPieces(old, at, data.size)
    const before = await slices(pieces, old, sizeOf(kept), at)
    const after = await slices(pieces, old, at + data.size, old.size)
    return { old, kept, rest: new Blob([...before, data, ...after]) }
  })

/** WebKit stores a Blob made of stored Blobs by reference and loses its bytes when those are deleted, so copy them. */
async function copyPieces(data: Blob) {
  const copies: (Blob | ArrayBuffer)[] = []
  for (let at = 0; at < data.size; at += pieceSize) {
    const piece = data.size > pieceSize ? data.slice(at, at + pieceSize) : data
    if (!storesBlobs) copies.push(await piece.arrayBuffer())
    else copies.push(pickedFiles.has(data) ? piece : new Blob([await piece.arrayBuffer()]))
  }
  return copies
}

async function write(path: string, data: Blob, type: string, at?: number): Promise<Entry> {
  const plan = at === undefined ? undefined : await planWrite(path, data, at)
  const kept = plan?.kept ?? []
  const copies = await copyPieces(plan?.rest ?? data).catch(thrown => Promise.reject(asFileError(thrown)))
  return inStores('readwrite', async stores => {
    const old = plan ? plan.old : await answer<Entry | undefined>(stores.files.get(path))
    const pieces = [...kept]
    for (const copy of copies) {
      const id = (await answer(stores.pieces.add(copy))) as number
      pieces.push({ id, size: copy instanceof Blob ? copy.size : copy.byteLength })
    }
    for (const { id } of old?.pieces.slice(kept.length) ?? []) stores.pieces.delete(id)
    const entry = { path, size: sizeOf(pieces), type: type || old?.type || '', changed: Date.now(), pieces }
    stores.files.put(entry)
    return entry
  })
}

async function writeWithFallback(...args: Parameters<typeof write>): Promise<Entry> {
  const usesBlobs = storesBlobs
  try {
    return await write(...args)
  } catch (thrown) {
    const cause = ((thrown as PhoneError).data as Error | undefined)?.name ?? ''
    if (!usesBlobs || !['UnknownError', 'DataCloneError'].includes(cause)) throw thrown
    storesBlobs = false
    return write(...args)
  }
}

const changes = new Map<string, Promise<unknown>>()

/** A write spans two transactions, so changes to one file run in order, and reads wait for them. */
function inOrder<T>(path: string, work: () => Promise<T>): Promise<T> {
  const result = Promise.resolve(changes.get(path)).then(work)
  const settled = result.catch(() => {})
  changes.set(path, settled)
  void settled.then(() => changes.get(path) === settled && changes.delete(path))
  return result
}

async function readEntry<T>(path: string, read: (entry: Entry, pieces: IDBObjectStore) => T | Promise<T>) {
  await changes.get(path)
  return inStores('readonly', async ({ files, pieces }) => {
    const entry = await answer<Entry | undefined>(files.get(path))
    if (!entry) throw missing(path)
    return read(entry, pieces)
  })
}

const blobOf = async (pieces: IDBObjectStore, entry: Entry, from = 0, to = Infinity) =>
  new Blob(await slices(pieces, entry, from, Math.min(to, entry.size)), { type: entry.type })

export const store = {
  entry: (path: string) => readEntry(path, entry => entry),

  /** Every file whose path begins so. */
  entries: (start: string) =>
    inStores('readonly', ({ files }) =>
      answer<Entry[]>(files.getAll(IDBKeyRange.bound(start, `${start}\uffff`))),
    ),

  read: (path: string, from = 0, to = Infinity) =>
    readEntry(path, (entry, pieces) => blobOf(pieces, entry, from, to)),

  /** The whole file, and when it was written. */
  readWhole: (path: string) =>
    readEntry(path, async (entry, pieces) => ({ changed: entry.changed, data: await blobOf(pieces, entry) })),

  write: (path: string, data: Blob, type: string, at?: number) =>
    inOrder(path, () => writeWithFallback(path, data, type, at)),

  remove: (path: string) =>
    inOrder(path, () =>
      inStores('readwrite', async ({ files, pieces }) => {
        const entry = await answer<Entry | undefined>(files.get(path))
        for (const { id } of entry?.pieces ?? []) pieces.delete(id)
        files.delete(path)
        return !!entry
      }),
    ),
}
