/** The questions and requests of the card actions. Each resolves to whether the server made the change. */
import { ask, showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { failureText, isRefusal, isUnanswered } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { getCurrentIdsSync, getSaleUserId, getSessionUser } from '@/vorenza/qv-base/utils/gutils'
import { crmApi } from '../../util/api/crm'
import { customerCenterApi } from '../../util/api/customerCenter'
import type { CustomerCard, Id } from '../../util/api/records'

/** What differs between the pages in texts and requests. */
export interface ActionManner {
  /** The toast after a stage change. */
  stageText?: string
  /** The stage change carries `estateId` and shows no loading layer. */
  isTeam?: boolean
  /** Replaces the question before a single customer goes to the dustbin. */
  dustbinQuestion?: string
  /** The dustbin question names the consultant also for a customer in the public pool. */
  namesConsultantAlways?: boolean
  mergeConfirmText?: string
  /** The joint group is taken from the card's `jointGroup` instead of being asked for. */
  hasJointGroup?: boolean
  /** The joint page also gets `cusId`. */
  jointWithCusId?: boolean
  /** A stage change is reported also when the server refused it, so that the page reloads. */
  reportsRefusedStage?: boolean
  /** Shown while tags are being saved. */
  tagLoadingText?: string
}

export const groupDustbinQuestion = '确定将该组客户移入垃圾箱？'

export function dustbinQuestionOf({ saleName, cusStage }: CustomerCard, manner: ActionManner) {
  const isBound = saleName && (manner.namesConsultantAlways || Number(cusStage) !== 0)
  const warning = isBound ? `\n操作后将解除与当前顾问（${saleName}）的绑定关系` : ''
  return manner.dustbinQuestion ?? `确定移入垃圾箱？${warning}`
}

export const underLoading = <T>(request: Promise<T>, title = '') => masked(title, () => request)

type Body<T extends (body?: any) => unknown> = NonNullable<Parameters<T>[0]>

/** Stage 2 is the dustbin; stage 0 restores from it. */
export async function changePhaseUser(oppIds: Id[], cusStage: 0 | 2, manner: ActionManner) {
  const request = crmApi.changePhaseUser({
    ...(manner.isTeam && { estateId: getCurrentIdsSync().estateId }),
    oppIds,
    cusStage,
    recyclingType: cusStage === 2 ? '手动移入' : '垃圾箱恢复',
  })
  const { code, msg } = await (manner.isTeam ? request : underLoading(request))
  showToast(isOk(code) ? (manner.stageText ?? '操作成功～') : msg || '操作失败')
  return isOk(code)
}

export async function robGuest({ oppId }: CustomerCard, successText = '抢客成功') {
  const { code } = await underLoading(
    crmApi.robGuest({
      estateId: getCurrentIdsSync().estateId,
      oppIds: [oppId!],
      sales: [{ saleId: getSaleUserId(), saleName: getSessionUser().userName ?? '' }],
      fastDistribution: 0,
      hasRobCustomer: 1,
      assignWay: '公客池抢客',
    }),
  )
  if (isOk(code)) showToast(successText)
  return isOk(code)
}

export async function setOverdue(oppIds: Id[], exemptionLateExplain: string) {
  await customerCenterApi.updateOverdueExemption({ oppIds, exemptionLateExplain })
  showToast('操作成功')
}

export async function cancelOverdue(oppIds: Id[]) {
  if (!(await ask({ title: '确定取消免逾期？', content: '取消后，客户将按项目规则计算逾期' }))) return false
  await customerCenterApi.cancelOverdueExemption({ oppIds })
  showToast('操作成功')
  return true
}

/** Saving tags replaces all of them, so a colleague's must be among those that the popup opens with. */
export async function fetchTags(card: CustomerCard) {
  const request = () => customerCenterApi.fetchCustomerSingleInfoApi(card.oppId!, card.cusId!)
  const { data } = await masked('加载中', request, { taps: true })
  return (data ?? card).tagList
}

type Completion = Body<typeof customerCenterApi.completePhone>

/** Whether a completion without an answer was made. A customer who was merged is gone. */
async function isCompleted({ oppId, cusId, phone }: Completion, merges: boolean) {
  try {
    const { data: card } = await customerCenterApi.fetchCustomerSingleInfoApi(oppId, cusId)
    return !Number(card?.ifHidePhone) && !!card?.phone?.includes(phone)
  } catch (thrown) {
    return merges && isRefusal(thrown)
  }
}

/** Asks first when the full number belongs to another customer, because the server then merges the two. */
export async function completePhone(card: CustomerCard, phone: string, manner: ActionManner) {
  const completion = {
    cusId: card.cusId!,
    oppId: card.oppId!,
    estateId: card.estateId ?? getCurrentIdsSync().estateId,
    phone,
  }
  const { data: exists } = await customerCenterApi.findHiddenPhone(completion)
  const content = '当前全号已存在，补全后系统将自动合并客户。是否确认补全？'
  const confirmText = manner.mergeConfirmText ?? '确定'
  if (exists && !(await ask({ title: '操作提示', content, confirmText }))) return false
  await customerCenterApi.completePhone(completion).catch(async thrown => {
    if (!isUnanswered(thrown) || !(await isCompleted(completion, Boolean(exists)))) throw thrown
    // The failure on show is no longer true.
    showToast('')
  })
  return true
}

export const addSuggestion = (oppId: Id, suggestionContent: string) =>
  customerCenterApi.addFollowSuggestion({ oppId, suggestionContent }).then(
    () => true,
    thrown => {
      // Replaces the client's toast, which blames the network where the server gives no reason.
      showToast(failureText(thrown, '操作失败'))
      return false
    },
  )
