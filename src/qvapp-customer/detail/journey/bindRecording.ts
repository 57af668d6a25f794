/*
 * Opens the recording page in add mode for one visit and calls back when that page reports an
 * update. The click goes to analytics first, so it counts even when a missing id or time ends in a
 * toast.
 */
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl } from '@/platform/pages'
import { analyticsEvents } from '@/utils/qt-analytics'

export function bindRecording(
  visitId: string | undefined,
  visitTime: string | undefined,
  onBound: () => unknown,
) {
  analyticsEvents.CustomerDetail.clickBindRecording()
  if (!visitId) return showToast('缺少来访信息')
  if (!visitTime) return showToast('缺少来访时间')
  const url = pageUrl('/qvapp-aicard/visitorDetail/recording', { visitId, visitTime, type: 'add' })
  void openPage(url, { on: { update: () => void onBound() } })
}
