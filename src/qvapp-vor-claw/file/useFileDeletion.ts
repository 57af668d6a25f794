/*
 * Deletes a workspace file after the user has confirmed it, and keeps the browser's list in step.
 * The server goes first, then the row is dropped and the list is read again, all under one mask.
 * Folders are passed over without a message.
 */
import { useRowSubmit } from '@/composables/useSubmit'
import { ask, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'
import { deleteWorkspaceFile } from '../composables/clawApi'
import type { ClawFileItem, useClawFiles } from '../composables/useClawFiles'

export function useFileDeletion(browser: ReturnType<typeof useClawFiles>) {
  async function remove(id: string) {
    try {
      await masked('删除中...', async () => {
        await deleteWorkspaceFile(id)
        // The file is gone even if the reload fails; the list reports that failure itself.
        browser.files = browser.files.filter(file => file.id !== id)
        // The files behind the deleted one move up a place, so the old next page would skip one of
        // them. Reading page 1 again puts the paging right.
        await browser.loadFiles()
      })
      showToast({ title: '删除成功', icon: 'success' })
    } catch (error) {
      reportError('delete', error)
      showToast(failureText(error, '删除失败，请重试'))
    }
  }

  return useRowSubmit(async ({ id, name, isDirectory }: ClawFileItem) => {
    if (isDirectory) return
    if (!id) return showToast('文件 ID 缺失')
    const content = `删除后无法恢复，确定删除「${name}」吗？`
    if (await ask({ title: '确认删除', content, confirmText: '删除', danger: true })) await remove(id)
  }, 'id').submit
}
