import { getImproveRemind } from '@/api/pankeApi'
import { showToast } from '@/platform/dialogs'

/** Asks the salesperson to complete a review table. */
export async function remind(eventRecordId: string) {
  const { data } = await getImproveRemind({ eventRecordId })
  showToast(data ? '提醒成功' : '提醒失败')
}
