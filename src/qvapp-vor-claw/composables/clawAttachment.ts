import { firstText, isRecord } from '@/utils/looseFields'

export interface ClawAttachment {
  id: string
  /** Empty for a knowledge document. */
  fileId: string
  name: string
  title: string
  type: string
  fileType: string
  filePath: string
  url: string
  size: number | null
  docId: string
}

const extensions = {
  pdf: 'pdf',
  word: 'doc docx',
  html: 'html htm',
  image: 'jpg jpeg png gif webp bmp svg',
  skill: 'skill skl',
  excel: 'xls xlsx csv',
  ppt: 'ppt pptx',
  markdown: 'md',
  json: 'json',
  yaml: 'yaml yml',
  text: 'txt log',
  video: 'mp4 avi mov mkv wmv flv webm',
  audio: 'mp3 wav ogg flac aac',
  archive: 'zip rar 7z tar gz bz2',
}
export type FileIconKind = keyof typeof extensions | 'folder' | 'other'

export function fileIconKind(name: string, entryType = ''): FileIconKind {
  if (entryType.toUpperCase() === 'DIRECTORY') return 'folder'
  const extension = /\.([^.]+)$/.exec(name.toLowerCase())?.[1] ?? ''
  const found = Object.entries(extensions).find(([, list]) => list.split(' ').includes(extension))
  return (found?.[0] ?? 'other') as FileIconKind
}

/** Empty when the extension is unknown. */
export function kindOfName(name: string) {
  const kind = fileIconKind(name)
  return kind === 'other' ? '' : kind
}

export const nameInPath = (path: string) => path.split(/[?#]/)[0].split(/[\\/]/).at(-1)!

export function normalizeClawAttachment(given: unknown): ClawAttachment | undefined {
  const input = typeof given === 'string' ? { url: given } : given
  if (!isRecord(input)) return
  const docId = firstText(input, 'docId', 'documentId')
  const givenType = firstText(input, 'type', 'fileType', 'mimeType')
  const path = firstText(input, 'filePath', 'url', 'fileUrl', 'downloadUrl')
  const givenName = firstText(input, 'name', 'title', 'fileName', 'filename') || nameInPath(path)
  const id = firstText(input, 'id', 'fileId')
  if (!docId && !path && !givenName && !id) return

  const name = givenName || '未命名文件'
  const isKnowledge = !!docId || input.type === 'knowledge' || input.fileType === 'knowledge'
  return {
    id: id || (docId && `knowledge-${docId}`) || path || name,
    fileId: isKnowledge ? '' : firstText(input, 'fileId', 'id'),
    name,
    title: firstText(input, 'title') || name,
    type: isKnowledge ? 'knowledge' : kindOfName(name) || givenType || 'file',
    fileType: isKnowledge ? 'knowledge' : firstText(input, 'fileType') || givenType || kindOfName(name),
    filePath: path,
    url: path,
    size: input.size ?? null,
    docId,
  }
}

export const attachmentKind = ({ type }: ClawAttachment) => (type === 'knowledge' ? 'knowledge' : 'file')

export function distinctBy<T>(list: readonly T[], keyOf: (item: T) => unknown): T[] {
  const seen = new Set()
  return list.filter(item => !seen.has(keyOf(item)) && seen.add(keyOf(item)))
}

/** Keeps the first of equal attachments. */
export const distinctAttachments = (files: readonly ClawAttachment[]) =>
  distinctBy(files, file => `${attachmentKind(file)}:${file.docId || file.fileId || file.id}`)
