/** Files of the knowledge base and of the phone: their kinds, how large they may be, where they come from. */
import { showToast } from '@/platform/dialogs'
import { watermark } from '@/qv-base/utils/watermark'
import { knownExtension } from '@/utils/FileUtils'

/** Extensions, and behind them the words that services use for the kind of a file. */
const fileTypeGroups = {
  word: ['doc', 'docx', 'word'],
  pdf: ['pdf'],
  excel: ['xls', 'xlsx', 'csv', 'excel'],
  image: ['png', 'jpg', 'jpeg', 'gif', 'bmp', 'webp', 'svg', 'image', 'picture'],
  video: ['mp4', 'mov', 'avi', 'mkv', 'flv', 'webm', 'video'],
} as const
export type FileGroup = keyof typeof fileTypeGroups

/** Material of the business card, and what its questions are answered from. */
export const allFileGroups: readonly FileGroup[] = ['word', 'pdf', 'excel', 'image', 'video']
export const documentFileGroups: readonly FileGroup[] = ['word', 'pdf', 'excel']

export const knowledgeSource = {
  project: 'knowledge-base',
  personal: 'personal-knowledge-base',
  template: 'custom-template-result',
} as const
export const knowledgeBaseNames: Readonly<Record<string, string>> = {
  [knowledgeSource.project]: '知识库',
  [knowledgeSource.personal]: '个人知识库',
}

/** Where files may be taken from, in the order of the action sheet. */
export const knowledgeSourceMenu = ['项目知识库', '微信聊天记录', '本地文件']

/** A file as pickers, uploads and the knowledge base describe it. */
export interface FileRecord {
  fileName?: string
  name?: string
  fileExtension?: string
  /** An extension or a kind; used when there is no extension elsewhere. */
  fileType?: string
  fileSize?: number | string
  size?: number | string
}

const MiB = 1024 * 1024
const videoLimit = 500 * MiB
const fileLimit = 50 * MiB

const normalizeFileExtension = (text: unknown) =>
  String(text ?? '')
    .split(/[?#]/)[0]
    .trim()
    .replace(/^\./, '')
    .toLowerCase()

export const extensionSetOfGroups = (groups: unknown): Set<string> =>
  new Set(
    (Array.isArray(groups) ? groups : []).flatMap(group =>
      Object.hasOwn(fileTypeGroups, group) ? fileTypeGroups[group as FileGroup] : [],
    ),
  )

/** '' for a name without one. Names hold dots and signs of their own, as "样板间 No.3a" and "3#楼价目表.xlsx" do. */
export function getFileExtension(fileName: unknown): string {
  const [, ...parts] = String(fileName ?? '').split('.')
  const extension = normalizeFileExtension(parts.at(-1))
  return extensionSetOfGroups(allFileGroups).has(extension) ? extension : knownExtension(`.${extension}`)
}

const nameOf = ({ fileName, name }: FileRecord) => fileName || name

function split<T>(files: readonly T[], isValid: (file: T) => boolean) {
  const validFiles: T[] = []
  const invalidFiles: T[] = []
  for (const file of files ?? []) (isValid(file) ? validFiles : invalidFiles).push(file)
  return { validFiles, invalidFiles }
}

export function splitFilesByFormat<T extends FileRecord>(files: readonly T[], groups: readonly string[]) {
  const allowed = extensionSetOfGroups(groups)
  return split(files, file => allowed.has(getFileExtension(nameOf(file))))
}

export const getRecordExtension = (file: FileRecord) =>
  normalizeFileExtension(file.fileExtension) ||
  getFileExtension(nameOf(file)) ||
  getFileExtension(`.${file.fileType}`)

const isVideoRecord = (file: FileRecord) => extensionSetOfGroups(['video']).has(getRecordExtension(file))

export const fileSizeLimitText = (file: FileRecord) => (isVideoRecord(file) ? '500M' : '50M')

/** A file of unknown size passes. */
export const splitFilesBySize = <T extends FileRecord>(files: readonly T[]) =>
  split(files, file => {
    const size = Number(file.fileSize || file.size || 0)
    return !(size > 0 && Number.isFinite(size)) || size <= (isVideoRecord(file) ? videoLimit : fileLimit)
  })

export function toastFilteredFormats(invalidFiles: readonly unknown[], pickedCount = invalidFiles.length) {
  const count = invalidFiles.length
  showToast({
    title: count === pickedCount ? '所选的文件格式不支持' : `已过滤${count}个格式不支持的文件`,
    icon: 'none',
  })
}

export const fileNameExtensionUpper = (fileName: unknown) =>
  String(fileName ?? '')
    .split('.')
    .at(-1)!
    .toUpperCase()

export const pickedFileName = (picked?: { name?: string }, uploaded?: { name?: string }) =>
  picked?.name || uploaded?.name || ''

let restoring: ReturnType<typeof setTimeout> | undefined

export function cancelOverlayRestore() {
  clearTimeout(restoring)
  restoring = undefined
}

/** The watermark steps aside for the phone's own file picker and comes back after it. */
export function scheduleOverlayRestore(wasVisible: boolean) {
  cancelOverlayRestore()
  if (wasVisible)
    restoring = setTimeout(() => {
      restoring = undefined
      watermark.show()
    }, 500)
}
