/*
 * Requests the contents of a shared folder, or the URL of one shared file, under the path of its
 * share.
 */
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface SharedFileEntry {
  id: string
  name: string
  type: 'doc' | 'picture' | 'dir' | 'other' | 'video' | 'audio'
  updateTime?: string
}
export interface SharedFolder {
  /**
   * The share and the files may each be missing or null, so callers need a fallback.
   */
  share?: { sharer?: string } | null
  files?: SharedFileEntry[] | null
}

/**
 * Encoding keeps an id with a slash in it within one path segment.
 */
const filesOf = (shareId: string) =>
  `${servicePrefixes.RESOURCES}/shares/${encodeURIComponent(shareId)}/files`

/** `id` is the share, `float` the depth of the folder. */
export const getSharedFiles = (params: { id: string; dirId: string; float: number; name: string }) =>
  GET<SharedFolder>({ url: filesOf(params.id), params })

export const getSharedFile = (params: { id: string; fileId: string }) =>
  GET<{ url: string }>({ url: `${filesOf(params.id)}/${encodeURIComponent(params.fileId)}`, params })
