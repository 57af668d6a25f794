import { useLoad } from '@/composables/useLoad'
import { pageDone, useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { pageUrl, replacePage } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { createdOnce } from '@/qv-base/http/createdOnce'
import { isUnanswered } from '@/qv-base/http/failure'
import { salesControlPath } from '@/qvapp-vrz/houses/dealEvents'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { DealApplication, SaleBelongCustomer } from '@/qvapp-vrz/util/api/dealRecords'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { sameId } from '@/utils/ids'
import { debounce } from '@/utils/throttle'
import { subAppMessageApi } from '@/vorenza/qv-base/api/message'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

interface ApplyForm {
  /** Returns the message that stops the submission. */
  check(): string | undefined
  application(): Omit<DealApplication, 'estateId'>
  onSent?(): void
  /** The same application may have been sent again before, and hold the house. */
  isResubmission?: boolean
  /** For the page that confirms the submission. */
  successQuery(): Record<string, unknown>
}

interface PendingApplication {
  applyId?: Id
  detailApplyType?: number
  customers?: Partial<Pick<SaleBelongCustomer, 'oppId' | 'name'>>[] | null
}

async function loadPledges(): Promise<PendingApplication[]> {
  const { estateId } = getCurrentIdsSync()
  const query = { estateId, auditingStatus: '0', pageNo: 1, pageSize: 10 }
  return listOf((await subAppMessageApi.getDealApplyPage(query)).data?.data)
}
const namesOf = (customers: PendingApplication['customers']) =>
  listOf(customers)
    .map(({ name }) => name)
    .sort()
    .join()
/** The application that holds the house, if it shares a customer with this one: a colleague may have been quicker. */
async function loadHolding(houseId: Id, { customers }: PendingApplication): Promise<PendingApplication[]> {
  const { data: applyId } = await customerCenterApi.queryAuditingApply({ houseId })
  if (!applyId) return []
  const { data } = await customerCenterApi.queryApplyDetail({ applyId })
  const isOwn = listOf(data?.customers).some(({ oppId }) =>
    listOf(customers).some(one => sameId(one.oppId, oppId)),
  )
  return isOwn ? [{ ...data, applyId }] : []
}

/**
 * The submit button of a deal form. The HTTP layer shows a refusal, and the form stays. A sent form makes way
 * for the confirmation, so that nobody can go back and send it again.
 */
export function useApplySubmit(form: ApplyForm) {
  /** Pledges reserve no house, so they could be stored twice. */
  const pledges = useLoad(loadPledges)
  let houseId: Id | undefined
  /** A house that a new application is for is held by nobody. */
  const holding = {
    data: [] as PendingApplication[] | undefined,
    refresh: async () => void (holding.data = await loadHolding(houseId!, form.application())),
  }
  const addApply = createdOnce({
    send: customerCenterApi.addApply,
    list: () => (houseId ? holding : pledges),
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
    houseId = application.applyDetailReqs[0]?.houseId
    // If the look-up fails, the holder stays unknown, and the application is sent all the same.
    if (houseId && form.isResubmission) await holding.refresh().catch(() => (holding.data = undefined))
    const response = await addApply(application).catch(thrown => {
      // The house is taken, but by an application of the user's own.
      if (houseId && holding.data?.length && !isUnanswered(thrown))
        showToast({ title: '您对该房源的申请已提交，修改前请先撤销', duration: 3000 })
      throw thrown
    })
    form.onSent?.()
    const query = { delayHour: response?.data?.delayHour ?? '', ...form.successQuery() }
    return pageDone(() => replacePage(pageUrl(`${salesControlPath}/transaction/success-unocss`, query)))
  })
  return { saveData: debounce(save, 1000, true), busy }
}
