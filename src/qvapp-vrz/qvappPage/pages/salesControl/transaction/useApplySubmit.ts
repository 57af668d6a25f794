import { useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { pageUrl, replacePage } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { salesControlPath } from '@/qvapp-vrz/houses/dealEvents'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { DealApplication } from '@/qvapp-vrz/util/api/dealRecords'
import { sameId } from '@/utils/ids'
import { debounce } from '@/utils/throttle'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

interface ApplyForm {
  /** Returns the message that stops the submission. */
  check(): string | undefined
  application(): Omit<DealApplication, 'estateId'>
  /** For the page that confirms the submission. */
  successQuery(): Record<string, unknown>
}

/** Finds an application whose answer got lost: the house's own one, for the same customers. */
async function sentApplication(
  _: unknown,
  { applyDetailReqs, addPreApplyDetail, customers }: DealApplication,
) {
  const houseId = applyDetailReqs[0]?.houseId ?? addPreApplyDetail?.houseIds?.[0]
  const applyId = houseId && (await customerCenterApi.queryAuditingApply({ houseId })).data
  if (!applyId) return false
  const { data } = await customerCenterApi.queryApplyDetail({ applyId })
  const isOwn = listOf(data?.customers).some(one => customers.some(({ oppId }) => sameId(oppId, one.oppId)))
  return isOwn && { data: { delayHour: data!.delayHour } }
}

/**
 * The submit button of a deal form. The HTTP layer shows a refusal, and the form stays. A sent form makes way
 * for the confirmation, so that nobody can go back and send it again.
 */
export function useApplySubmit(form: ApplyForm) {
  const addApply = sentOnce(customerCenterApi.addApply, sentApplication)
  const { save, busy } = useSave(async () => {
    const message = form.check()
    if (message) return showToast(message)
    const { data } = await addApply({
      ...form.application(),
      estateId: getCurrentIdsSync().estateId,
    })
    const query = { delayHour: data?.delayHour ?? '', ...form.successQuery() }
    return () => replacePage(pageUrl(`${salesControlPath}/transaction/success-unocss`, query))
  })
  return { saveData: debounce(save, 1000, true), busy }
}
