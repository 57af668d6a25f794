import { reactive } from 'vue'
import { getRecycledNotePage } from '@/api/noteApi'
import { getSysConfig } from '@/api/virtualVisit'
import { isManagerRole } from '@/qv-base/utils/roles'
import { getNoticeStatus } from '@/qv-base/utils/sysAbility'
import { checkCardPermission } from '@/utils/cardPermission'
import { useAutoReceive } from '../receive/useAutoReceive'
import { fetchTodayTodoCount, getUploadingNotes, quiet } from './api'

/** The entries and figures of the sale notes' menu. A figure that fails to load stays as it was. */
export function useNoteMenu() {
  // An undefined count has not been loaded yet, unlike a count of 0.
  const menuData = reactive({
    uploadCount: undefined as number | undefined,
    showPrivacyProtection: false,
    showNotification: false,
    notification: false,
    showRecycle: false,
    recycleBinCount: undefined as number | undefined,
    todayTodoCount: 0,
  })

  const privacy = useAutoReceive()

  async function getTodayTodoCount() {
    // These steps run in order, so a failure here also leaves the entries below unchanged.
    menuData.notification = Boolean(await getNoticeStatus())
    const { audioModel, visitSource } = (await getSysConfig()).data ?? {}
    const receives = Number(audioModel) === 3 && Number(visitSource) === 1 && !isManagerRole()
    menuData.showPrivacyProtection = menuData.showNotification = receives
    if (!receives) return void (menuData.todayTodoCount = 0)
    await Promise.all([
      fetchTodayTodoCount().then(({ data }) => (menuData.todayTodoCount = data ?? 0)),
      privacy.loadAutoReceive(),
    ])
  }

  async function countRecycled() {
    menuData.showRecycle = checkCardPermission('app:an:recycle')
    if (!menuData.showRecycle) return
    // One row is enough, as the figure comes from `total`.
    const { data } = await getRecycledNotePage({ page: 1, size: 1 }, quiet)
    menuData.recycleBinCount = Number(data?.total) || 0
  }

  // allSettled keeps a failing part from stopping the others, and refresh itself doesn't reject.
  const refresh = () =>
    Promise.allSettled([
      getTodayTodoCount(),
      countRecycled(),
      getUploadingNotes(quiet).then(({ data }) => (menuData.uploadCount = data?.length ?? 0)),
    ])
  return { menuData, privacy, refresh }
}
