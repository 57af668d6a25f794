/*
 * Opens the page of one visit and tells the caller when its status changes there; without an id it
 * only shows a toast.
 */
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl } from '@/platform/pages'

export function openVisit(id: string | undefined, onChanged: () => unknown) {
  if (!id) return showToast('缺少来访单ID')
  const on = { visitStatusChanged: () => void onChanged() }
  void openPage(pageUrl('/qvapp-aicard/visitorDetail/customer', { id }), { on })
}
