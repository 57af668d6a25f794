import { ref } from 'vue'
import { useIsOnTop } from '@/composables/useLeaveQuestion'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl, replacePage } from '@/platform/pages'
import { salesControlPath } from '@/qvapp-vrz/houses/dealEvents'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { DealApplication } from '@/qvapp-vrz/util/api/dealRecords'
import { debounce } from '@/utils/throttle'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

interface ApplyForm {
  /** Returns the message that stops the submission. */
  check(): string | undefined
  application(): Omit<DealApplication, 'estateId'>
  /** For the page that confirms the submission. */
  successQuery(): Record<string, unknown>
}

/**
 * The submit button of a deal form. The HTTP layer shows a refusal, and the form stays. A sent form makes way
 * for the confirmation, so that nobody can go back and send it again.
 */
export function useApplySubmit(form: ApplyForm) {
  const isOnTop = useIsOnTop()
  const isSent = ref(false)
  const { submit, busy } = useSubmit(
    async () => {
      const message = form.check()
      if (message) {
        showToast(message)
        return false
      }
      const { data } = await customerCenterApi.addApply({
        ...form.application(),
        estateId: getCurrentIdsSync().estateId,
      })
      isSent.value = true
      // The user may have left the form meanwhile; another page is not to be replaced.
      const show = isOnTop() ? replacePage : openPage
      await show(
        pageUrl(`${salesControlPath}/transaction/success-unocss`, {
          delayHour: data?.delayHour ?? '',
          ...form.successQuery(),
        }),
      )
      return true
    },
    { once: true },
  )
  return { saveData: debounce(submit, 1000, true), busy, isSent }
}
