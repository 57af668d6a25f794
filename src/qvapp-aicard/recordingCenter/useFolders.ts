import { computed, reactive, toRef } from 'vue'
import { popupCloser } from '@/composables/popupCloser'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import {
  createRecordingCenterFolder,
  getRecordingCenterFolders,
  renameRecordingCenterFolder,
  sortRecordingCenterFolders,
  type RecordingCenterFolder,
} from './api'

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

export const reportStale = (action: string) => showToast(`${action}已完成，数据刷新失败，请重试`)

/** The folder list and its name dialog. `onSaved` runs after a change was saved and the list reloaded. */
export function useFolders(onSaved?: (changes: FolderChanges) => void) {
  const state = reactive({ list: [] as RecordingCenterFolder[], error: '', isLoading: true })
  const { begin } = useLatest()

  async function load() {
    const isLatest = begin()
    try {
      const list = sortRecordingCenterFolders((await getRecordingCenterFolders()).data)
      if (isLatest()) Object.assign(state, { list, error: '', isLoading: false })
      return isLatest()
    } catch (error) {
      reportError('folders', error)
      if (isLatest()) Object.assign(state, { error: failureText(error), isLoading: false })
      return false
    }
  }

  /** With a folder it renames, without one it creates. */
  const dialog = reactive({ visible: false, folder: undefined as RecordingCenterFolder | undefined })
  const openDialog = (folder?: RecordingCenterFolder) => Object.assign(dialog, { visible: true, folder })

  const { submit: saveName, busy: isSaving } = useSubmit(async (folderName: string) => {
    if (folderName.length > 50) return void showToast('文件夹名称不能超过 50 个字符')
    const { folder } = dialog
    const close = popupCloser(toRef(dialog, 'visible'))
    const request = folder
      ? renameRecordingCenterFolder(folder.folderId, folderName)
      : createRecordingCenterFolder(folderName)
    if (!(await succeeds(request, '保存失败，请稍后重试'))) return
    if (await load())
      onSaved?.({
        folders: state.list,
        ...(folder && { renamed: { folderId: folder.folderId, folderName } }),
      })
    else reportStale(folder ? '重命名' : '创建')
    close()
    return true
  })

  const dialogProps = computed(() => ({
    title: dialog.folder ? '重命名文件夹' : '新建文件夹',
    name: dialog.folder?.folderName,
    placeholder: '请输入文件夹名称',
    emptyTip: '请输入文件夹名称',
    maxlength: 50,
    busy: isSaving.value,
    confirmText: isSaving.value ? '保存中...' : '确定',
  }))
  return { state, load, dialog, dialogProps, openDialog, saveName }
}
