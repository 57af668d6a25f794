import { computed } from 'vue'
import { getStaffPage, type CustomerStaff } from '@/api/consultantApi'
import type { Person } from '@/components/picker/people'
import { usePagedList } from '@/composables/usePagedList'
import { showToast } from '@/platform/dialogs'

const normalizeUser = (person: CustomerStaff): Person => ({
  userId: String(person.userId ?? person.id),
  userName: person.userName || person.name || '',
  avatar: person.avatarFileId ?? person.avatar,
  teamName: person.teamName ?? '',
})

/** The people who may own a customer or help with it, page by page. */
export function useStaffPicker() {
  const record = usePagedList<CustomerStaff>(
    async query => (await getStaffPage(query, { isShowToast: 'none' })).data,
    { size: 50, fallbackError: '获取销售失败' },
  )

  /** A page that fails is asked again at the next opening or at the end of the list. */
  async function loadStaff(reset = false) {
    if (record.loading) return
    await (reset ? record.reset() : record.loadMore())
    if (record.error) showToast({ title: record.error, unlessOnPage: true })
  }

  return {
    loadStaff,
    staffList: computed(() => (record.list as CustomerStaff[]).map(normalizeUser)),
    loadingStaff: computed(() => record.loading),
    staffError: computed(() => record.error),
    hasMoreStaff: computed(() => !record.isCompleted),
  }
}
