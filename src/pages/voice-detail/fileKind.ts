/** How a transcript of chat material names and opens its files. */
import { decoded } from '@/platform/pages/query'

const kinds = {
  picture: ['jpg', 'jpeg', 'png', 'gif', 'webp', 'bmp', 'heic'],
  video: ['mp4', 'mov', 'm4v', 'avi', 'mkv', 'webm'],
  audio: ['mp3', 'wav', 'm4a', 'aac', 'amr', 'ogg'],
  doc: ['doc', 'docx', 'xls', 'xlsx', 'ppt', 'pptx', 'pdf', 'txt', 'csv'],
}
export type FileKind = keyof typeof kinds
export const openableKinds: readonly FileKind[] = ['doc', 'picture']

interface StoredFile {
  name?: string | null
  url?: string | null
}

/** The last piece of a path or address, decoded; what is no address stays as it is. */
export function fileNameIn(text?: string | null): string {
  return decoded((text ?? '').split('?')[0].split('/').at(-1) ?? '')
}

function kindIn(text?: string | null) {
  const extension = /\.([^.]+)$/.exec(fileNameIn(text).toLowerCase())?.[1] ?? ''
  return (Object.keys(kinds) as FileKind[]).find(kind => kinds[kind].includes(extension))
}

export const fileKindOf = (file?: StoredFile | null): FileKind =>
  kindIn(file?.name) ?? kindIn(file?.url) ?? 'doc'

/** Long names keep their beginning and their end. */
export function fileTitle(name: string): string {
  const title = name.trim()
  const characters = [...title]
  if (characters.length <= 20) return title || '文件'
  return `${characters.slice(0, 10).join('')}...${characters.slice(-10).join('')}`
}
