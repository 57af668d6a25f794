import { computed } from 'vue'
import { getStaffPage, type StaffRow } from '@/api/consultantApi'
import type { Person } from '@/components/picker/people'
import { usePagedList } from '@/composables/usePagedList'
import { showToast } from '@/platform/dialogs'

const normalizeUser = ({ id, userId, name, userName, avatar, teamName }: StaffRow): Person => ({
  userId: String(userId ?? id),
  userName: userName || name,
  avatar,
  teamName,
})

/** The people who may own a customer or help with it, page by page. */
export function useStaffPicker() {
  const record = usePagedList<StaffRow>(
    async query => (await getStaffPage(query, { isShowToast: 'none' })).data,
    { size: 50 },
  )

  /** A page that fails is asked again at the next opening or at the end of the list. */
  async function loadStaff(reset = false) {
    if (record.loading) return
    await (reset ? record.reset() : record.loadMore())
    if (record.error) showToast(record.error || '获取销售失败')
  }

  return {
    loadStaff,
    staffList: computed(() => (record.list as StaffRow[]).map(normalizeUser)),
    loadingStaff: computed(() => record.loading),
    staffError: computed(() => record.error),
    hasMoreStaff: computed(() => !record.isCompleted),
  }
}
