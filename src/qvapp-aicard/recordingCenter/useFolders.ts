/*
 * Holds the folder list and saves folder names. `load` puts the sorted list into `state`; saving
 * in the dialog renames or creates, then calls `load` and hands the fresh folders to `onSaved`.
 * When loads overlap, only the latest writes `state`, though each returns its own result to its
 * caller.
 */
import { computed, reactive } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { useEditor } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { failureText } from '@/qv-base/http/failure'
import {
  createRecordingCenterFolder,
  getRecordingCenterFolders,
  renameRecordingCenterFolder,
  sortRecordingCenterFolders,
  type RecordingCenterFolder,
} from './api'

/**
 * A create sets neither `renamed` nor `deleted`, so a listener then has just the new list to go
 * by.
 */
export interface FolderChanges {
  folders: RecordingCenterFolder[]
  renamed?: { folderId: string; folderName: string }
  deleted?: { folderId: string }
}

/** Resolves to whether the request succeeded; a failure shows the server's message, else `fallback`. */
export const succeeds = (request: Promise<unknown>, fallback: string) =>
  request.then(
    () => true,
    error => {
      showToast(failureText(error, fallback))
      return false
    },
  )

/**
 * For a change that the server accepted while the reload after it failed; `succeeds` reports a
 * change that failed itself.
 */
export const reportStale = (action: string) => showToast(`${action}已完成，数据刷新失败，请重试`)

/** The folder list and its name dialog. `onSaved` runs after a change was saved and the list reloaded. */
export function useFolders(onSaved?: (changes: FolderChanges) => void) {
  const state = reactive({ list: [] as RecordingCenterFolder[], error: '', isLoading: true })
  const { begin } = useLatest()

  /** Returns the loaded folders, also when a newer load decides what is shown; undefined after a failure. */
  async function load() {
    // Taken before the request, so that a later call outdates this one even if this one answers
    // last.
    const isLatest = begin()
    try {
      const list = sortRecordingCenterFolders((await getRecordingCenterFolders()).data)
      if (isLatest()) Object.assign(state, { list, error: '', isLoading: false })
      return list
    } catch (error) {
      reportError('folders', error)
      // The old `list` stays in place; only the message and the loading flag change.
      if (isLatest()) Object.assign(state, { error: failureText(error), isLoading: false })
    }
  }
  // `load` catches its errors, so success is read from what it returns. An empty list counts as
  // success, because an empty array is truthy.
  useReread(async () => Boolean(await load()))

  const createFolder = createdOnce({
    send: createRecordingCenterFolder,
    // The list is withheld before the first load has succeeded and after a failed one, since it
    // may then lack folders that exist.
    list: () => ({ data: state.isLoading || state.error ? undefined : state.list, refresh: load }),
    key: 'folderId',
    isOwn: (folder: RecordingCenterFolder, name) => folder.folderName === name,
  })
  /** With a folder it renames, without one it creates. */
  const dialog = useEditor(async (folder: RecordingCenterFolder | undefined, folderName: string) => {
    // Fifty UTF-16 units pass, 51 are refused before any request is sent.
    if (folderName.length > 50) return showToast('文件夹名称不能超过 50 个字符')
    const request = folder
      ? renameRecordingCenterFolder(folder.folderId, folderName)
      : createFolder(folderName)
    if (!(await succeeds(request, '保存失败，请稍后重试'))) return
    const folders = await load()
    if (folders)
      onSaved?.({
        folders,
        ...(folder && { renamed: { folderId: folder.folderId, folderName } }),
      })
    else reportStale(folder ? '重命名' : '创建')
    // Also reached when the reload failed: the change is stored, so the save counts as done.
    return true
  })

  const dialogProps = computed(() => ({
    title: dialog.record ? '重命名文件夹' : '新建文件夹',
    name: dialog.record?.folderName,
    placeholder: '请输入文件夹名称',
    emptyTip: '请输入文件夹名称',
    maxlength: 50,
    busy: dialog.busy,
    confirmText: dialog.busy ? '保存中...' : '确定',
  }))
  return { state, load, dialog, dialogProps }
}
