/*
 * Submits a visit as a special one and tells the user how that ended. The answer either reports a
 * started approval or lets the visit be marked at once, and two known refusals get a notice of
 * their own.
 */
import { reactive, ref } from 'vue'
import { submitVisitSpecial } from '@/api/visitor-order'
import type { SpecialVisit } from '@/components/customer/SubmitVisitStatus.vue'
import { useSave } from '@/composables/useSave'
import { ask } from '@/platform/dialogs'
import type { VisitFacts } from './api'

const refusals: Record<string, [string, string]> = {
  'APPROVAL-100000': ['来访单正在审批中', '特殊来访正在审批中，请勿重复发起'],
  'APPROVAL-2000001': ['来访单审批发起失败', '审批发起失败，请检查审批人是否正常'],
}
/**
 * Not awaited, so the form can close while the notice is still open.
 */
const notify = (title: string, content: string) =>
  void ask({ title, content, confirmText: '确定', showCancel: false })

/** The special-visit form. It stays open after a failure that a retry may mend; the HTTP layer shows the message. */
export function useSpecialVisit(currentVisit: () => VisitFacts | null | undefined, onSubmitted?: () => void) {
  const visible = ref(false)
  const { save: subVisitStatusConfirm, busy } = useSave(
    async (form: SpecialVisit) => {
      const visit = currentVisit()
      if (!visit?.id) return
      try {
        // The form is spread last, so its fields win over the two before it.
        const { data } = await submitVisitSpecial({ visitId: visit.id, visitSpecial: true, ...form })
        // A 1 means that approval is pending, so the loaded visit is left unmarked; otherwise it
        // is changed in place and views of it follow.
        if (Number(data) === 1)
          notify('特殊来访审批已发起', '特殊来访已发起审批，等待审批人通过后自动更新审批状态')
        else Object.assign(visit, { visitSpecial: true, specialReason: form.specialReason })
        onSubmitted?.()
      } catch (failure) {
        const notice = refusals[(failure as { code: string })?.code]
        // A known refusal goes on to return true, as a success does, but without calling
        // onSubmitted.
        if (!notice) throw failure
        notify(...notice)
      }
      return true
    },
    { visible },
  )
  return reactive({ visible, busy, subVisitStatusConfirm })
}
