import { pageDone, useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl, replacePage } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { isRefusal } from '@/qv-base/http/failure'
import { createdOnce } from '@/qv-base/http/sentOnce'
import { salesControlPath } from '@/qvapp-vrz/houses/dealEvents'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { DealApplication } from '@/qvapp-vrz/util/api/dealRecords'
import { sameId } from '@/utils/ids'
import { debounce } from '@/utils/throttle'
import { subAppMessageApi } from '@/vorenza/qv-base/api/message'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { applicationUrl } from '@/vorenza/qv-base/utils/routes'

type Ids = Awaited<ReturnType<typeof pendingIds>>

interface ApplyForm {
  /** Returns the message that stops the submission. */
  check(): string | undefined
  application(): Omit<DealApplication, 'estateId'>
  /** For the page that confirms the submission. */
  successQuery(): Record<string, unknown>
}

/** The applications under review among which an unanswered one would be. */
async function pendingIds({ applyDetailReqs: [house], detailApplyType }: DealApplication) {
  if (house) return [(await customerCenterApi.queryAuditingApply({ houseId: house.houseId })).data]
  // A pledge doesn't reserve its houses.
  const { estateId } = getCurrentIdsSync()
  const query = { estateId, auditingStatus: '0', pageNo: 1, pageSize: 10 }
  const { data } = await subAppMessageApi.getDealApplyPage(query)
  return listOf(data?.data)
    .filter(one => sameId(one.detailApplyType, detailApplyType))
    .map(one => one.applyId)
}

/** Finds the application whose answer got lost: one for the same customers that was not there before. */
async function findSent(lost: DealApplication, before: Ids = []) {
  for (const applyId of await pendingIds(lost)) {
    const isNew = !before.some(id => sameId(id, applyId))
    const data = isNew && applyId && (await customerCenterApi.queryApplyDetail({ applyId })).data
    if (!data) continue
    const isBuyer = ({ oppId }: { oppId?: unknown }) => lost.customers.some(one => sameId(one.oppId, oppId))
    if (listOf(data.customers).some(isBuyer)) return { applyId, ...data }
  }
}

/**
 * The submit button of a deal form. The HTTP layer shows a refusal, and the form stays. A sent form makes way
 * for the confirmation, so that nobody can go back and send it again.
 */
export function useApplySubmit(form: ApplyForm) {
  /** The pledges under review before the first try; their houses don't tell them apart. */
  let pledges: Ids | undefined
  const addApply = createdOnce(
    customerCenterApi.addApply,
    async (lost: DealApplication, wanted) => {
      const found = await findSent(lost, pledges)
      if (!found) return
      const { applyId, delayHour } = found
      pledges = undefined
      // The user may have changed the form since.
      const isSame = JSON.stringify(wanted) === JSON.stringify(lost)
      return { data: { delayHour, standing: !isSame && applicationUrl(applyId, lost.detailApplyType) } }
    },
    application => application!,
  )
  const { save, busy } = useSave(async () => {
    const message = form.check()
    if (message) return showToast(message)
    const application = { ...form.application(), estateId: getCurrentIdsSync().estateId }
    if (!application.applyDetailReqs.length)
      pledges ??= await pendingIds(application).catch(thrown => {
        // A user who may not see them can still apply.
        if (!isRefusal(thrown)) throw thrown
        return undefined
      })
    const { data } = await addApply(application)
    if (data && 'standing' in data && data.standing) {
      showToast('已有审核中的申请，请核对后再提交')
      return void openPage(data.standing)
    }
    const query = { delayHour: data?.delayHour ?? '', ...form.successQuery() }
    return pageDone(() => replacePage(pageUrl(`${salesControlPath}/transaction/success-unocss`, query)))
  })
  return { saveData: debounce(save, 1000, true), busy }
}
