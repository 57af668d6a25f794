import { openInViewer } from './files/openInViewer'
import { cleanName, cleanPath, freshPath, nameOf } from './files/paths'
import { pickFromBrowser } from './files/pick'
import { pickedFiles, store, type Entry } from './files/store'
import { extensionOf, typeOfName } from './files/types'
import { facility, PhoneError } from './phone'

export interface FileInfo {
  path: string
  name: string
  size: number
  /** Media type, or ''. */
  type: string
}

const week = 7 * 24 * 3600_000
const digestPart = 5 * 1024 * 1024
const infoOf = ({ path, size, type }: Entry): FileInfo => ({ path, name: nameOf(path), size, type })
const hex = (bytes: ArrayBuffer) =>
  Array.from(new Uint8Array(bytes), byte => byte.toString(16).padStart(2, '0')).join('')

const urls = new Map<string, { url: string; changed: number }>()

/** What can be loaded or made again. The folders in `_doc` hold recordings, which may wait for their upload. */
const cachedFiles = async () =>
  (await store.entries('_')).filter(({ path }) => /^_(?:temp\/|downloads\/|doc\/[^/]*$)/.test(path))

const files = facility('files', {
  async fileInfo(path: string): Promise<FileInfo> {
    return infoOf(await store.entry(cleanPath(path)))
  },

  /** A text that changes with the file's bytes: the digest of the digests of its parts. */
  async fileDigest(path: string): Promise<string> {
    const { size } = await files.fileInfo(path)
    const digests: ArrayBuffer[] = []
    for (let at = 0; at < size || !at; at += digestPart) {
      const part = await (await files.readFile(path, at, at + digestPart)).arrayBuffer()
      digests.push(await digestOf(part))
    }
    return hex(digests.length > 1 ? await digestOf(await new Blob(digests).arrayBuffer()) : digests[0])
  },

  /** The bytes [from, to). */
  readFile(path: string, from?: number, to?: number): Promise<Blob> {
    return store.read(cleanPath(path), from, to)
  },

  /** At a byte, or in place of what was there. A file grows at its end; nothing can be written beyond it. */
  async writeFile(path: string, data: Blob | string, at?: number): Promise<FileInfo> {
    const to = cleanPath(path)
    const blob = typeof data === 'string' ? new Blob([data]) : data
    return infoOf(await store.write(to, blob, blob.type || typeOfName(to), at))
  },

  async copyFile(path: string, to: string): Promise<FileInfo> {
    return files.writeFile(to, await files.readFile(path))
  },

  /** False: there was none. */
  removeFile(path: string): Promise<boolean> {
    return store.remove(cleanPath(path))
  },

  async filesIn(folder: string): Promise<FileInfo[]> {
    const start = `${cleanPath(folder)}/`
    return (await store.entries(start))
      .map(infoOf)
      .filter(({ path }) => !path.slice(start.length).includes('/'))
  },

  /** For <img>, <a> and players; good as long as this document. */
  async fileUrl(path: string): Promise<string> {
    const known = urls.get(path)
    if (known && known.changed === (await store.entry(cleanPath(path))).changed) return known.url
    const { data, changed } = await store.readWhole(cleanPath(path))
    const url = URL.createObjectURL(data)
    urls.set(path, { url, changed })
    return url
  },

  async cacheSize(): Promise<number> {
    return (await cachedFiles()).reduce((sum, { size }) => sum + size, 0)
  },

  async clearCache(): Promise<void> {
    for (const { path } of await cachedFiles()) await store.remove(path)
  },

  /** Code 9012005: a type outside `fileTypes` (extensions without a dot) was picked; 9012001: closed. */
  async chooseFiles(
    options: {
      multiple?: boolean
      maxCount?: number
      fileTypes?: string[]
      /** Runs when the user is done, before the files are stored. */
      onChosen?: () => void
    } = {},
  ): Promise<FileInfo[]> {
    const types = (options.fileTypes ?? []).map(type => type.replace(/^\./, '').toLowerCase())
    const picked = await pickFromBrowser({
      multiple: options.multiple,
      accept: types.map(type => `.${type}`).join(','),
    })
    if (types.length && picked.some(({ name }) => !types.includes(extensionOf(name))))
      throw new PhoneError('refused', '文件类型不支持', 9012005)
    options.onChosen?.()
    const count = options.maxCount && options.maxCount > 0 ? options.maxCount : Infinity
    return keepPicked(picked.slice(0, options.multiple ? count : 1))
  },

  /** In the app what a browser can show; anything else is downloaded. */
  async openFile(path: string, options: { fileType?: string; showMenu?: boolean } = {}): Promise<void> {
    const { name, type } = await files.fileInfo(path)
    const save = () => files.saveToDownloads(path, name)
    const file = {
      name,
      type: typeOfName(`.${options.fileType}`) || typeOfName(name) || type,
      data: await files.readFile(path),
    }
    if (!(await openInViewer(file, options.showMenu ? save : undefined))) await save()
  },

  /** Into the phone's Downloads folder. */
  async saveToDownloads(path: string, name: string): Promise<void> {
    const link = document.createElement('a')
    link.href = await files.fileUrl(path)
    link.download = cleanName(name)
    link.click()
  },
})
export const {
  fileInfo,
  fileDigest,
  readFile,
  writeFile,
  copyFile,
  removeFile,
  filesIn,
  fileUrl,
  cacheSize,
  clearCache,
  chooseFiles,
  openFile,
  saveToDownloads,
} = files

async function digestOf(bytes: ArrayBuffer) {
  // Browsers keep their own digests from pages that came by plain HTTP.
  if (globalThis.crypto?.subtle) return crypto.subtle.digest('SHA-256', bytes)
  const { default: md5 } = await import('spark-md5')
  return new TextEncoder().encode(md5.ArrayBuffer.hash(bytes)).buffer
}

/** Chosen files as the app's own, in the order of the choice. */
export async function keepPicked(picked: File[]): Promise<FileInfo[]> {
  const kept: FileInfo[] = []
  for (const file of picked) {
    pickedFiles.add(file)
    kept.push(await writeFile(freshPath('_temp', file.name), file))
  }
  return kept
}

/** What a player, a picture or a link can load: web addresses as they are, files by their address of this document. */
export async function sourceUrl(source: string): Promise<string> {
  return !source || /^(?:[a-z][a-z\d+.-]*:|\/|\.\/)/i.test(source) ? source : fileUrl(source)
}

async function removeOld() {
  const old = (await store.entries('_temp/')).filter(({ changed }) => changed < Date.now() - week)
  for (const { path } of old) await store.remove(path)
}
if (typeof indexedDB !== 'undefined') setTimeout(() => void removeOld().catch(() => {}), 20_000)
