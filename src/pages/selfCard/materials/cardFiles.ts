/** The entries of a card's file lists: files and web links. */
import type { CardFile } from '../cardApi'
import {
  extensionSetOfGroups,
  fileSizeLimitText,
  getRecordExtension,
  splitFilesBySize,
} from './selfCardEditMaterials'

export const linkBizType = 5
export const isLink = (file: CardFile) => file.bizType === linkBizType
export const linkAddress = (file: CardFile): string =>
  file.pageUrl || file.url || file.linkUrl || file.webUrl || ''
/** What makes two entries the same: a link's address, a file's id. */
export const fileKey = (file: CardFile) =>
  isLink(file) ? linkAddress(file) : String(file.fileId || file.id || '')
export const isServerId = (id: unknown) => !['', '0'].includes(String(id ?? '').trim())

export const fitsGroups = (file: CardFile, groups: readonly string[]) =>
  isLink(file) || extensionSetOfGroups(groups).has(getRecordExtension(file))

/** Keeps a file out of a list. One whose type nobody knows may stay. */
export const isOtherKind = (file: CardFile, groups: readonly string[]) =>
  !!getRecordExtension(file) && !fitsGroups(file, groups)

/** A link may come with its title alone. */
export const entryName = (file: CardFile): string => file.fileName || file.pageTitle || file.title || ''
export const linkEntry = (file: CardFile): CardFile => ({
  bizType: linkBizType,
  fileName: entryName(file),
  pageTitle: file.pageTitle || file.title || file.fileName || '',
  pageDesc: file.pageDesc || file.description || file.content || '',
  pageUrl: linkAddress(file),
  source: '网页链接',
})

/** Unlike `fileKey` it tells links to one address apart by their texts, so that none of these is lost. */
export const entryKey = (file: CardFile) => (isLink(file) ? JSON.stringify(linkEntry(file)) : fileKey(file))
export function uniqueFiles(files: CardFile[]) {
  const keys = files.map(entryKey)
  return files.filter((_, index) => !keys[index] || keys.indexOf(keys[index]) === index)
}

/** The list as it is saved. */
export const saveEntries = (files: CardFile[]): CardFile[] =>
  files.flatMap(({ bizType, fileId, id }, index) => {
    if (bizType === linkBizType) return [linkEntry(files[index])]
    return bizType && fileId ? [{ bizType, fileId, ...(isServerId(id) && { id }) }] : []
  })

export function linkProblem(title: string, url: string) {
  if (!title) return '请填写页面标题'
  if (!url) return '请填写网页链接'
  return /^https?:\/\/\S+$/i.test(url) ? '' : '网页链接需以http://或https://开头'
}

export function sizeProblem(section: string, files: CardFile[]) {
  const [tooLarge] = splitFilesBySize(files).invalidFiles
  return tooLarge ? `${section}文件不能超过${fileSizeLimitText(tooLarge)}` : ''
}

/** The `FileTile` kind of an entry. */
export function tileKind(file: CardFile) {
  if (isLink(file)) return 'other'
  return fitsGroups(file, ['image']) ? 'picture' : fitsGroups(file, ['video']) ? 'video' : 'doc'
}
