import type { StaffTeam } from '@/api/consultantApi'
import { DELETE, GET, POST, PUT } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface RecordingCenterFolder {
  folderId: string
  folderName: string
  /** ALL holds every recording, CUSTOM is the user's own; the others are system folders. */
  folderType: string
  sortNo: number
  audioCount?: number
}

const prefix = `${servicePrefixes.VORANE_AUDIO}/app`
const folders = `${prefix}/audio/folders`
const folderUrl = (folderId: string) => `${folders}/${encodeURIComponent(folderId)}`
/** The pages show the server's message themselves, with a fallback for each action. */
const quiet = { isShowToast: 'none' } as const

export const getRecordingCenterFolders = () => GET<RecordingCenterFolder[]>({ url: folders })

export const createRecordingCenterFolder = (folderName: string) =>
  POST({ url: folders, params: { folderName }, ...quiet })

export const renameRecordingCenterFolder = (folderId: string, folderName: string) =>
  PUT({ url: folderUrl(folderId), params: { folderName }, isFormatParams: true, ...quiet })

export const deleteRecordingCenterFolder = (folderId: string) =>
  DELETE({ url: folderUrl(folderId), ...quiet })

export const moveAudiosToFolder = (params: { audioIds: string[]; folderId: string; folderType: string }) =>
  POST({ url: `${folders}/move`, params, ...quiet })

export const setAudioBusinessScene = (audioId: string, businessScene: string) =>
  PUT({
    url: `${prefix}/audios/${encodeURIComponent(audioId)}/business-scene`,
    params: { businessScene },
    ...quiet,
  })

/** The colleagues whose recordings the user may see. */
export const getAuthorizedUserGroups = () =>
  GET<StaffTeam[]>({ url: `${servicePrefixes.VORANE_AUDIO}/organization/user/authorized/list` })

export function sortRecordingCenterFolders(data: unknown): RecordingCenterFolder[] {
  if (!Array.isArray(data)) throw new TypeError('录音中心文件夹响应不符合接口契约')
  return [...data].sort((one, other) => one.sortNo - other.sortNo)
}
