import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/** A file of the project's knowledge base. */
export interface ResourceFile {
  id: string
  resourceId?: string
  name: string
  /** "video", "audio", "doc", "picture" or "dir"; also under `type`. */
  fileType?: string
  type?: string
  /** "NORMAL" when safe. */
  risk?: string
  /** "RECYCLED" when deleted. */
  state?: string
  updateTime?: string
  content?: string
  url?: string
}
export interface StoredFile {
  id: string
  url: string
}
export interface ResourceDir {
  id: string
  name: string
  children?: ResourceDir[]
}
interface FileQuery {
  /** From 1. */
  page: number
  size: number
  keyword?: string
  [filter: string]: unknown
}
type Options = Pick<HttpRequestOptions, 'isShowToast'>

const files = servicePrefixes.RESOURCES + '/files'

export const listResourceFiles = (params: FileQuery, options?: Options) =>
  GET<{ content: ResourceFile[]; total: number; totalPages: number }>({
    url: `${files}/list`,
    params,
    ...options,
  })

/** The files of all folders as one list. */
export const listPavedFiles = (params: FileQuery) =>
  GET<{ content?: ResourceFile[] }>({ url: `${files}/list:pave`, params })

/** Addresses of files of the file service. */
export const getFileUrlsByIds = (ids: string[], options?: Options) =>
  POST<StoredFile[]>({ url: `${servicePrefixes.FILE}/query?includeUrl=true`, params: ids, ...options })

/** Addresses of knowledge files. */
export const getFileUrlsByResourceFileIds = (ids: string[], options?: Options) =>
  POST<StoredFile[]>({ url: `${files}/get-by:ids`, params: { ids }, ...options })

/** Those of the chosen files that still exist. */
export const getValidResourceFilesByIds = (ids: string[]) =>
  POST<ResourceFile[]>({ url: `${files}/get-by:ids:valid`, params: { ids } })

export const previewResourceFile = (id: string) =>
  POST<{ url: string }>({ url: `${files}/preview/${encodeURIComponent(id)}`, params: { attachment: false } })

export const getResourceDirTree = (id = '0') =>
  GET<ResourceDir>({ url: `${files}/${encodeURIComponent(id)}/dir:tree` })

export const documentKindByExtension: Readonly<
  Record<string, 'word' | 'excel' | 'markdown' | 'pdf' | undefined>
> = {
  doc: 'word',
  docx: 'word',
  csv: 'excel',
  xls: 'excel',
  xlsx: 'excel',
  md: 'markdown',
  markdown: 'markdown',
  pdf: 'pdf',
}

export const resourceFilesApi = {
  listResourceFiles,
  getFileUrlsByIds,
  getFileUrlsByResourceFileIds,
  getValidResourceFilesByIds,
  previewResourceFile,
  getResourceDirTree,
}
