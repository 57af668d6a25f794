/*
 * Copies text with a toast for either outcome, and reports button clicks under one event type.
 */
import { showToast } from '@/platform/dialogs'
import { copyText } from '@/platform/share'
import { safeCustomReport } from '@/qv-base/utils/logs'

/** Resolves to whether the text is on the clipboard. */
export async function copyWithToast(text: string, failure = '复制失败') {
  // A rejected copy becomes `false`, so callers get a result and needn't catch.
  const isCopied = await copyText(text).then(
    () => true,
    () => false,
  )
  showToast(isCopied ? '复制成功' : failure)
  return isCopied
}

export const reportClick = (title: string, more: Record<string, unknown> = {}) =>
  void safeCustomReport({ eventType: 'button_click' }, { button_title: title, ...more })
