import { computed, reactive, ref } from 'vue'
import { useIsOnTop } from '@/composables/goBackOrHome'
import { useLoad } from '@/composables/useLoad'
import { pageDone, useSave } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { ask } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { onPageLoad, queryText } from '@/platform/pages'
import { useRoleFlags } from '@/qvapp-vrz/composables/useRoleFlags'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { DealApplicationDetail } from '@/qvapp-vrz/util/api/dealRecords'

export type ApplyReview = ReturnType<typeof useApplyReview>

export function reviewNote({ auditingStatus, delayHour, delayMinute, rejectReason }: DealApplicationDetail) {
  if (Number(auditingStatus) === 2) return `审核不通过，原因：${rejectReason ?? ''}`
  if (Number(auditingStatus ?? NaN) !== 0) return ''
  return `审核中，请在 ${delayHour ?? 0} 小时 ${(delayMinute ?? 0) % 60} 分钟内联系销售经理审核，审核超时将视为审核不通过`
}

/** Loads the route's application, and approves, rejects or withdraws it. */
export function useApplyReview(options: { onLoaded(detail: DealApplicationDetail): void }) {
  const { isSaleManager, isConsultant } = useRoleFlags()
  let applyId = ''
  const detail = useLoad(
    async () => (applyId ? (await customerCenterApi.queryApplyDetail({ applyId })).data : null),
    { onLoaded: options.onLoaded },
  )
  onPageLoad(query => {
    applyId = queryText(query, 'applyId')
    void detail.load()
  })

  /** Undefined until the application has loaded, so that nobody decides on what they can't see. */
  const auditingStatus = computed(() =>
    detail.status === 'ready' ? Number(detail.data!.auditingStatus ?? NaN) : undefined,
  )
  const showReasonPopup = ref(false)

  const isOnTop = useIsOnTop()
  const { save, busy } = useSave(async (request: () => Promise<unknown>) => {
    try {
      await request()
    } finally {
      // The list and the house that opened the application show its state.
      events.emit('detailUnocssRefresh')
    }
    return pageDone()
  })
  async function decide(request: () => Promise<unknown>) {
    await save(request)
    // The page stays after a failure or a lost answer.
    if (!isOnTop()) return
    await detail.refresh()
    // A rejection without an answer may have been carried out, and the server would refuse another one.
    if (auditingStatus.value) showReasonPopup.value = false
  }

  const { submit: revoked } = useSubmit(async () => {
    const content = '撤销申请后房源将恢复“待售”状态，是否确认撤回？'
    if (await ask({ title: '提示', content, cancelText: '取消', confirmText: '确定' }))
      await decide(() => customerCenterApi.cancleApply({ applyId }))
  })

  return reactive({
    detail,
    auditingStatus,
    canReview: computed(() => auditingStatus.value === 0 && isSaleManager.value),
    canWithdraw: computed(() => auditingStatus.value === 0 && isConsultant.value),
    showReasonPopup,
    busy,
    revoked,
    through: () => decide(() => customerCenterApi.approveApply({ applyId })),
    setReasonPopup: (isOpen: boolean) => (showReasonPopup.value = isOpen),
    saveReason(rejectReason: string, rejectAttachs: string[]) {
      if (rejectReason.trim())
        void decide(() => customerCenterApi.rejectApply({ applyIds: [applyId], rejectReason, rejectAttachs }))
    },
  })
}
