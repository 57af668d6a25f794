/*
 * Copies a quote, and changes the status of a whole list after the user has agreed.
 */
import { promiseTimeout } from '@vueuse/core'
import { ask, showToast } from '@/platform/dialogs'
import { copyText } from '@/platform/share'
import { changeAllGoldenStatus, type StatusChange } from '../api/goldenQuotes'

export const copyQuote = (text: string | undefined) =>
  copyText(text ?? '').then(
    () => showToast('复制成功'),
    () => showToast('复制失败'),
  )

/** Confirms and runs a change of a whole list. Resolves to whether the list has changed. */
export async function operateAll(
  name: string,
  { list, total }: { list: unknown[]; total: number },
  title: string,
  change: StatusChange,
) {
  if (!list.length) {
    showToast('没有数据')
    return false
  }
  // A total of 0 gives way to the loaded rows: with 3 rows the question says 3.
  if (!(await ask({ title, content: `"${name}"页面共有${total || list.length}条数据，确认${title}吗？` })))
    return false
  // A failed request rejects instead of resolving to false.
  const { data } = await changeAllGoldenStatus(change)
  if (data) {
    showToast(data)
    await promiseTimeout(1000)
  }
  return true
}
