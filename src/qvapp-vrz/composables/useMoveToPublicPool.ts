import { computed, reactive } from 'vue'
import { useEditor } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { isOk } from '@/qv-base/http/http'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from '../util/api/crm'
import type { CustomerCard, Id } from '../util/api/records'
import { vrzGlobalData } from '../util/globalData'

/** Drives the reason popup and sends the move: `<MovePublic v-bind="pool.popup" />`, then `pool.open(card)`. */
export function useMoveToPublicPool(onMoved: (oppIds: Id[], card?: CustomerCard) => unknown) {
  const editor = useEditor(async (card: CustomerCard | undefined, reason: string) => {
    const oppIds = card ? [card.oppId!] : [...vrzGlobalData.oppIds]
    const { code, msg } = await masked('', () =>
      crmApi.changePhaseUser({
        estateId: getCurrentIdsSync().estateId,
        oppIds,
        cusStage: 0,
        recyclingType: Number(card?.cusStage) === 2 ? '垃圾箱恢复' : '手动移入',
        backReasonDetail: reason,
      }),
    )
    if (!isOk(code)) return showToast(msg || '移入失败')
    showToast('移入成功')
    if (!card) vrzGlobalData.oppIds = []
    onMoved(oppIds, card)
    return true
  })

  return {
    popup: reactive({
      visible: computed(() => editor.visible),
      isBatch: computed(() => !editor.record),
      busy: computed(() => editor.busy),
      onConfirm: editor.save,
      'onUpdate:visible': (now: boolean) => (editor.visible = now),
    }),
    /** Without a card it moves the batch in `vrzGlobalData.oppIds`. */
    open: (card?: CustomerCard) => editor.open(card),
  }
}
