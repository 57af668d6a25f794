/** Files that views show as attachments: named, kept in the app's folder, opened. */
import { watch } from 'vue'
import { showToast } from '@/platform/dialogs'
import { copyFile, openFile, removeFile, writeFile } from '@/platform/files'
import { extensionOf, typeOfName } from '@/platform/files/types'
import { download } from '@/platform/http'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { previewPictures } from '@/platform/media'
import { decoded } from '@/platform/pages/query'
import { stack, topPage } from '@/platform/pages/stack'
import { systemInfo } from '@/platform/system'
import { saveToPublicDownload, supportsPublicDownload } from './androidPublicDownload'

const unsafe = /[\\/:*?"<>|]/g
const folder = '_doc/'

/** What a server calls a file, as a name without folders. */
export const sanitizeFileName = (name: unknown, otherwise = '文件') =>
  String(name ?? '')
    .replace(unsafe, '_')
    .trim() || otherwise

const lastSegment = (url: string) => decoded(url.split(/[?#]/)[0].split('/').at(-1) ?? '')

/** '' also for names whose last dot begins no extension, such as "样板间 No.3a". */
export const knownExtension = (name: string) => (typeOfName(name) ? extensionOf(name) : '')

/** The given name; without one that of the address. A missing extension comes from `extension`, else the address. */
export function documentName(fileName?: string | null, url = '', extension = ''): string {
  const segment = lastSegment(url)
  const name = fileName?.trim() || segment
  const ending = extension.replace(/^\./, '').toLowerCase() || extensionOf(segment)
  return !name || !ending || knownExtension(name) || extensionOf(name) === ending ? name : `${name}.${ending}`
}

const problems = { url: '文件地址为空', load: '文件下载失败', keep: '文件保存失败', open: '文件打开失败' }
type Step = keyof typeof problems

export class FileFailure extends Error {
  constructor(
    readonly step: Step,
    cause?: unknown,
  ) {
    super(problems[step], { cause })
  }
}
const attempt = <T>(step: Step, work: Promise<T>): Promise<T> =>
  work.catch(cause => Promise.reject(new FileFailure(step, cause)))

async function keep(filePath: string, name: string, into = folder): Promise<string> {
  await removeFile(into + name)
  const { path } = await copyFile(filePath, into + name)
  await removeFile(filePath)
  return path
}

/**
 * Keeps the file in the place of one with the same name and opens it, but only over the page that asked for it. Leaving
 * that page ends the download. Rejects with the text to show.
 */
export async function downloadAndOpenFile({ url, fileName }: { url: string; fileName: string }) {
  if (!url) throw new FileFailure('url')
  const page = topPage()
  const isLeft = () => !!page && !stack.includes(page)
  const task = download({ url })
  const stop = watch(isLeft, () => task.abort())
  const answer = await attempt('load', task)
    .catch(failure => (isLeft() ? undefined : Promise.reject(failure)))
    .finally(stop)
  if (!answer) return
  const { status, filePath } = answer
  if (status < 200 || status > 299 || !filePath) throw new FileFailure('load', status)
  // The server may name the file only in its answer.
  const name = sanitizeFileName(documentName(fileName, url, knownExtension(filePath)))
  const kept = await attempt('keep', keep(filePath, name))
  if (page === topPage()) await attempt('open', openFile(kept, { showMenu: true }))
  return { fileName: name, filePath: kept }
}

async function writeText(name: string, text: string) {
  return (await attempt('keep', writeFile(folder + name, new Blob([text], { type: 'text/plain' })))).path
}

/** Keeps a text as a file and shows it. Rejects like `downloadAndOpenFile`. */
export async function openTextFile(fileName: string, text: string) {
  await attempt('open', openFile(await writeText(sanitizeFileName(fileName), text), { showMenu: true }))
}

/**
 * Saves a text where the user can find it and returns that path. iOS has no such folder: there the file opens with
 * the share menu and nothing is returned. Rejects like `downloadAndOpenFile`.
 */
export async function saveTextFile(fileName: string, text: string): Promise<string | undefined> {
  const name = sanitizeFileName(fileName)
  const written = await writeText(name, text)
  if (supportsPublicDownload()) {
    try {
      await saveToPublicDownload(written, name)
      return `Download/${name}`
    } catch (error) {
      reportError("falling back to the app's download folder", error)
    }
  }
  if (systemInfo().platform !== 'ios') return attempt('keep', keep(written, name, '_downloads/'))
  await attempt('open', openFile(written, { showMenu: true }))
}

export async function openFileAttachment(file: {
  fileType?: string
  url?: string
  fileName?: string
  extension?: string
}): Promise<void> {
  const { fileType, url, fileName, extension } = file
  if (!fileType || !url) return showToast('文件类型或url不能为空')
  if (fileType === 'picture')
    return void (await previewPictures({ urls: [url] }).catch(error => reportError('preview', error)))
  if (fileType !== 'doc') return
  try {
    const open = () => downloadAndOpenFile({ url, fileName: documentName(fileName, url, extension) })
    await masked('', open, { taps: 'leave' })
  } catch (error) {
    reportError('attachment', error)
    showToast(
      { url: '下载失败', load: '下载失败', keep: '文件保存失败', open: '预览失败，请稍后再试' }[
        (error as FileFailure).step
      ],
    )
  }
}

/** Returns its path. */
export async function saveBase64File(base64: string, fileName: string): Promise<string> {
  const binary = atob(base64.replace(/^data:[^,]*,/, ''))
  // A long document has millions of bytes: with a callback for each, the page stands still.
  const bytes = new Uint8Array(binary.length)
  for (let at = 0; at < binary.length; at++) bytes[at] = binary.charCodeAt(at)
  return (await writeFile(folder + sanitizeFileName(fileName), new Blob([bytes]))).path
}
