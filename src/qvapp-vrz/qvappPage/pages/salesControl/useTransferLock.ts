import { reactive, ref, watch } from 'vue'
import { stay, useSave } from '@/composables/useSave'
import { ask, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { houseApi } from '@/qvapp-vrz/houses/houseApi'
import type { HouseCell } from '@/qvapp-vrz/houses/houseRecords'
import type { Id } from '@/qvapp-vrz/util/api/records'
import type { HouseGrid } from './useHouseGrid'

const flippedStatus = (status: number) => (status === 2 ? 4 : 2)

/** The manager's edit mode, in which taps lock and release houses until they are saved together. */
export function useTransferLock(grid: Pick<HouseGrid, 'setStatus' | 'reload' | 'loading'>) {
  const isEditing = ref(false)
  /** The stored state of each flipped house. */
  const flipped = reactive(new Map<Id, number>())

  function flip({ houseId, saleStatus }: HouseCell) {
    const status = Number(saleStatus)
    if (busy.value || ![2, 4].includes(status)) return
    if (!flipped.delete(houseId)) flipped.set(houseId, status)
    grid.setStatus(houseId, flippedStatus(status))
  }

  // A page that arrives while editing brings the stored states back.
  watch(
    () => grid.loading,
    () => flipped.forEach((status, houseId) => grid.setStatus(houseId, flippedStatus(status))),
  )

  function discard() {
    flipped.forEach((status, houseId) => grid.setStatus(houseId, status))
    flipped.clear()
  }

  async function exit() {
    const question = { title: '退出销控管理', content: '修改尚未保存，确定退出吗？', confirmText: '退出' }
    if (flipped.size && !(await ask(question))) return
    discard()
    isEditing.value = false
  }

  async function saveLocks() {
    const houses = [...flipped].map(([houseId, status]) => ({ houseId, status }))
    if (houses.length) {
      try {
        await houseApi.postHouseTransferLock({ houses })
      } catch (error) {
        reportError('batch lock', error)
        return showToast(failureText(error, '保存失败'))
      }
      showToast('保存成功')
      // Leaving the edit mode meanwhile has put the old states back, and only the last page is reloaded.
      for (const { houseId, status } of houses) grid.setStatus(houseId, flippedStatus(status))
      flipped.clear()
      void grid.reload()
    }
    isEditing.value = false
    return stay
  }
  const { save: postHouseTransferLock, busy } = useSave(saveLocks, { isOpen: true })

  return { isEditing, flipped, busy, flip, discard, exit, postHouseTransferLock }
}
