/*
 * Loads the customer groups and runs four actions on them: sort, pin or unpin, rename and delete.
 * `list` is a writable view of the loader's data, so a drag shows its new order before the server
 * has answered and can be undone when saving fails. Each action catches its own request error,
 * logs it and shows a toast. Sort, pin and delete wait for the reload, while rename only starts
 * it.
 */
import { computed, ref } from 'vue'
import {
  deleteCustomerGroup,
  getCustomerGroups,
  pinCustomerGroup,
  renameCustomerGroup,
  sortCustomerGroups,
  unpinCustomerGroup,
  type CustomerGroup,
} from '@/api/customerGroupApi'
import { useLoad } from '@/composables/useLoad'
import { withReread } from '@/composables/useReread'
import { useEditor } from '@/composables/useSave'
import { movedRow } from '@/composables/useSortable'
import { useRowSubmit } from '@/composables/useSubmit'
import { ask, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { analyticsEvents } from '@/utils/qt-analytics'
import { forgetGroup } from '../edit/tempGroupStorage'
import { allCustomersId } from './groups'

const storedGroups = async () => (await getCustomerGroups({ allGroups: true })).data?.allGroups ?? []
/**
 * The conversion lets a numeric `realId` match as well; a missing group is compared as the text
 * 'undefined'.
 */
const isAll = (group?: CustomerGroup) => String(group?.realId) === allCustomersId
export const longestGroupName = 15

/** The user's groups and what can be done with them. The server's order counts: each change is followed by a fresh list. */
export function useGroupManage() {
  const groups = useLoad(storedGroups)
  const fetchList = groups.refresh
  const list = computed({ get: () => groups.data ?? [], set: sorted => (groups.data = sorted) })
  const sorting = ref(false)

  // Nothing happens when an index lies outside the list, when either row is the one for all
  // customers, or while an earlier order is still being saved.
  async function handleSort({ oldIndex, newIndex }: { oldIndex: number; newIndex: number }) {
    const [from, to] = [list.value[oldIndex], list.value[newIndex]]
    if (!from || !to || isAll(from) || isAll(to) || sorting.value) return
    // Undoing relies on `movedRow` giving back a new array: if it reordered this one, the snapshot
    // would change too.
    const sortSnapshot = list.value
    list.value = movedRow(list.value, { oldIndex, newIndex })
    sorting.value = true
    try {
      const groups = list.value.filter(group => !isAll(group))
      // Places count from 1 without the row for all customers: with [all, A, B, C] and C dragged
      // from 3 to 1, the server gets C 1, A 2, B 3.
      const order = groups.map(({ id }, index) => ({ id, sort: index + 1 }))
      await withReread(() => sortCustomerGroups(order))
      // `sorting` stays true until this has ended, so a new drag cannot start between the save and
      // the reload.
      await fetchList()
    } catch (thrown) {
      reportError('order of the groups', thrown)
      list.value = sortSnapshot
      showToast(failureText(thrown, '排序保存失败'))
    } finally {
      sorting.value = false
    }
  }

  const { submit: handleTop } = useRowSubmit(async (group: CustomerGroup) => {
    if (isAll(group)) return
    // The flag is read once, before the request, so the toast names the action that was carried
    // out and not the state after it.
    const { id, groupName, appTopupFlag } = group
    if (!appTopupFlag) analyticsEvents.GroupList.addGroupToPinEntry()
    try {
      await (appTopupFlag ? unpinCustomerGroup(id) : pinCustomerGroup({ groupId: id, groupName }))
    } catch (thrown) {
      reportError('pinning', thrown)
      return showToast(failureText(thrown, '操作失败'))
    }
    showToast(appTopupFlag ? '取消置顶入口成功' : '添加置顶入口成功')
    await fetchList()
  }, 'id')

  const renaming = useEditor(async ({ id }: CustomerGroup, value: string) => {
    const groupName = value.trim()
    if (!groupName) return showToast('名称不能为空')
    // Spaces at the ends are gone by now; 15 characters pass and 16 are refused.
    if (groupName.length > longestGroupName) return showToast(`名称不能超过${longestGroupName}个字`)
    try {
      await renameCustomerGroup({ id, groupName })
    } catch (thrown) {
      reportError('group name', thrown)
      return showToast(failureText(thrown, '重命名失败'))
    }
    showToast('重命名成功')
    void fetchList()
    // Reached only after a successful request; refused and failed names return the result of
    // `showToast` instead.
    return true
  })
  function openRename(group: CustomerGroup) {
    analyticsEvents.GroupList.renameGroup()
    void renaming.open(group)
  }

  const { submit: handleDelete } = useRowSubmit(async (group: CustomerGroup) => {
    if (!(await ask({ title: '提示', content: '删除分组后不可恢复，确认删除？' }))) return
    try {
      await deleteCustomerGroup(group.id)
    } catch (thrown) {
      reportError('deleting the group', thrown)
      return showToast(failureText(thrown, '删除失败'))
    }
    // Comes after the request, so a failed deletion leaves what is stored for the group alone.
    forgetGroup(group)
    analyticsEvents.GroupList.deleteGroup()
    showToast('删除成功')
    await fetchList()
  }, 'id')

  return {
    list,
    groups,
    sorting,
    renaming,
    fetchList,
    handleSort,
    handleTop,
    openRename,
    handleDelete,
  }
}
