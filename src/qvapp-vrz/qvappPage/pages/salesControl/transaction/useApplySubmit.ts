import { useLoad } from '@/composables/useLoad'
import { pageDone, useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { pageUrl, replacePage } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { salesControlPath } from '@/qvapp-vrz/houses/dealEvents'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { DealApplication } from '@/qvapp-vrz/util/api/dealRecords'
import { sameId } from '@/utils/ids'
import { debounce } from '@/utils/throttle'
import { subAppMessageApi } from '@/vorenza/qv-base/api/message'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

interface ApplyForm {
  /** Returns the message that stops the submission. */
  check(): string | undefined
  application(): Omit<DealApplication, 'estateId'>
  /** For the page that confirms the submission. */
  successQuery(): Record<string, unknown>
}

async function loadPending() {
  const { estateId } = getCurrentIdsSync()
  const query = { estateId, auditingStatus: '0', pageNo: 1, pageSize: 10 }
  return listOf((await subAppMessageApi.getDealApplyPage(query)).data?.data)
}
const namesOf = (customers?: { name?: string }[] | null) =>
  listOf(customers)
    .map(({ name }) => name)
    .sort()
    .join()

/**
 * The submit button of a deal form. The HTTP layer shows a refusal, and the form stays. A sent form makes way
 * for the confirmation, so that nobody can go back and send it again.
 */
export function useApplySubmit(form: ApplyForm) {
  /** A house takes one application at a time, but pledges, which reserve none, could be stored twice. */
  const pledges = useLoad(loadPending)
  const addApply = createdOnce({
    send: customerCenterApi.addApply,
    list: () => pledges,
    key: 'applyId',
    isOwn: (row, application) =>
      sameId(row.detailApplyType, application?.detailApplyType) &&
      namesOf(row.customers) === namesOf(application?.customers),
  })
  const { save, busy } = useSave(async () => {
    const message = form.check()
    if (message) return showToast(message)
    const application = { ...form.application(), estateId: getCurrentIdsSync().estateId }
    // A user who may not see the pledges can still apply.
    if (!application.applyDetailReqs.length && !pledges.data && !(await pledges.load())) showToast('')
    const response = await addApply(application)
    const query = { delayHour: response?.data?.delayHour ?? '', ...form.successQuery() }
    return pageDone(() => replacePage(pageUrl(`${salesControlPath}/transaction/success-unocss`, query)))
  })
  return { saveData: debounce(save, 1000, true), busy }
}
