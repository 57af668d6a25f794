import { reactive, ref } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { showLoading, showToast } from '@/platform/dialogs'
import { isOk } from '@/qv-base/http/http'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from '../util/api/crm'
import type { CustomerCard, Id } from '../util/api/records'
import { vrzGlobalData } from '../util/globalData'

/** Drives the reason popup and sends the move: `<MovePublic v-bind="pool.popup" />`, then `pool.open(card)`. */
export function useMoveToPublicPool(onMoved: (oppIds: Id[]) => unknown) {
  const visible = ref(false)
  const isBatch = ref(false)
  let card: CustomerCard | undefined

  const { submit, busy } = useSubmit(async (reason: string) => {
    const oppIds = card ? [card.oppId!] : [...vrzGlobalData.oppIds]
    const hide = showLoading({ mask: true })
    const { code, msg } = await crmApi
      .changePhaseUser({
        estateId: getCurrentIdsSync().estateId,
        oppIds,
        cusStage: 0,
        recyclingType: Number(card?.cusStage) === 2 ? '垃圾箱恢复' : '手动移入',
        backReasonDetail: reason,
      })
      .finally(hide)
    if (!isOk(code)) return showToast(msg || '移入失败')
    showToast('移入成功')
    visible.value = false
    vrzGlobalData.oppIds = []
    onMoved(oppIds)
  })

  return {
    popup: reactive({
      visible,
      isBatch,
      busy,
      onConfirm: submit,
      'onUpdate:visible': (now: boolean) => (visible.value = now),
    }),
    /** Without a card it moves the batch in `vrzGlobalData.oppIds`. */
    open(chosen?: CustomerCard) {
      card = chosen
      isBatch.value = !chosen
      visible.value = true
    },
  }
}
