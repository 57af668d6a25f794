/*
 * Moves one card or a chosen batch to the public pool, with a reason typed into a popup. `open`
 * hands the move to the editor, whose state feeds the popup; confirming sends the request, and
 * `onMoved` runs only after the server has accepted it.
 */
import { computed, reactive } from 'vue'
import { useEditor } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { isOk } from '@/qv-base/http/http'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from '../util/api/crm'
import type { CustomerCard, Id } from '../util/api/records'

/** Customers or clues that a list has chosen for one action. */
export interface Batch {
  isClue: boolean
  oppIds: Id[]
}

interface Move {
  card: CustomerCard
  batch?: Batch
}

/** Drives the reason popup and sends the move: `<MovePublic v-bind="pool.popup" />`, then `pool.open(card)`. */
export function useMoveToPublicPool(onMoved: (move: Move) => unknown) {
  const editor = useEditor(async (move: Move, reason: string) => {
    const { card, batch } = move
    // The ids of a batch take the place of the card's own, so a card opened alone must have an
    // `oppId`. A single card in stage 2 is sent as 垃圾箱恢复; a batch is sent as 手动移入 whatever the
    // card's stage.
    const { code, msg } = await masked('', () =>
      crmApi.changePhaseUser({
        estateId: getCurrentIdsSync().estateId,
        oppIds: batch?.oppIds ?? [card.oppId!],
        cusStage: 0,
        recyclingType: !batch && Number(card.cusStage) === 2 ? '垃圾箱恢复' : '手动移入',
        backReasonDetail: reason,
      }),
    )
    // A refused move ends here, without `onMoved` and without `true`.
    if (!isOk(code)) return showToast(msg || '移入失败')
    showToast('移入成功')
    onMoved(move)
    return true
  })

  // `reactive` unwraps the computed values, so `v-bind` passes plain booleans to the popup.
  return {
    popup: reactive({
      visible: computed(() => editor.visible),
      isBatch: computed(() => !!editor.record?.batch),
      busy: computed(() => editor.busy),
      onConfirm: editor.save,
      'onUpdate:visible': (now: boolean) => (editor.visible = now),
    }),
    open: (card: CustomerCard, batch?: Batch) => editor.open({ card, batch }),
  }
}
