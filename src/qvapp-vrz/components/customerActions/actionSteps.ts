/** The questions and requests of the card actions. Each resolves to whether the server made the change. */
import { ask, showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { listOf } from '@/qv-base/http/dataOf'
import { isRefusal } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { sentOnce } from '@/qv-base/http/sentOnce'
import { toTimestampMs } from '@/utils/date'
import { sameId } from '@/utils/ids'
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

const cardOf = async (oppId: Id, cusId?: Id) =>
  (await customerCenterApi.fetchCustomerSingleInfoApi(oppId, cusId ?? '')).data

type Body<T extends (body?: any) => unknown> = NonNullable<Parameters<T>[0]>

type StageChange = Body<typeof crmApi.changePhaseUser>

async function hasArrived({ cusStage, backReasonDetail }: StageChange, oppId: Id) {
  try {
    return Number((await cardOf(oppId))?.cusStage) === cusStage
  } catch (thrown) {
    if (!backReasonDetail || !isRefusal(thrown)) throw thrown
    // After the move a consultant can no longer read the card, only the log of the move.
    const { data } = await customerCenterApi.backReasonLog({ oppId })
    return data?.backReasonDetail === backReasonDetail
  }
}

/** A customer who is in the stage already refuses the change, also after an answer that got lost. */
export const sendStage = sentOnce(
  (change: StageChange) => crmApi.changePhaseUser(change),
  async (lost: StageChange) => {
    const arrived = await Promise.all(lost.oppIds.map(oppId => hasArrived(lost, oppId)))
    return arrived.every(Boolean) && { code: '0', msg: '' }
  },
  change => change,
  ({ oppIds, cusStage }) => [oppIds, cusStage],
)

/** Stage 2 is the dustbin; stage 0 restores from it. */
export async function changePhaseUser(oppIds: Id[], cusStage: 0 | 2, manner: ActionManner) {
  const request = sendStage({
    ...(manner.isTeam && { estateId: getCurrentIdsSync().estateId }),
    oppIds,
    cusStage,
    recyclingType: cusStage === 2 ? '手动移入' : '垃圾箱恢复',
  })
  const { code, msg } = await (manner.isTeam ? request : underLoading(request))
  showToast(isOk(code) ? (manner.stageText ?? '操作成功～') : msg || '操作失败')
  return isOk(code)
}

type Grabbed = Pick<CustomerCard, 'oppId' | 'cusId'>

/** A customer whom the own unanswered request has won is no longer in the pool. */
const grab = sentOnce(
  ({ oppId }: Grabbed) =>
    crmApi.robGuest({
      estateId: getCurrentIdsSync().estateId,
      oppIds: [oppId!],
      sales: [{ saleId: getSaleUserId(), saleName: getSessionUser().userName ?? '' }],
      fastDistribution: 0,
      hasRobCustomer: 1,
      assignWay: '公客池抢客',
    }),
  async (_, { oppId, cusId }) => {
    const card = await cardOf(oppId!, cusId)
    return sameId(card?.saleId, getSaleUserId()) && { code: '0' }
  },
)

export async function robGuest({ oppId, cusId }: Grabbed, successText = '抢客成功') {
  // Not the whole card: one that was reloaded since would count as another request.
  const { code } = await underLoading(grab({ oppId, cusId }))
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

/** Asks first when the full number belongs to another customer, because the server then merges the two. */
const sendPhone = sentOnce(
  async (completion: Body<typeof customerCenterApi.completePhone>, confirmText: string) => {
    const { data: exists } = await customerCenterApi.findHiddenPhone(completion)
    const content = '当前全号已存在，补全后系统将自动合并客户。是否确认补全？'
    if (exists && !(await ask({ title: '操作提示', content, confirmText }))) return false
    await customerCenterApi.completePhone(completion)
    return true
  },
  async (_, { oppId, cusId, phone }) => {
    const card = await cardOf(oppId, cusId)
    return !Number(card?.ifHidePhone) && !!card?.phone?.includes(phone)
  },
)

export const completePhone = (card: CustomerCard, phone: string, manner: ActionManner) =>
  sendPhone(
    {
      cusId: card.cusId!,
      oppId: card.oppId!,
      estateId: card.estateId ?? getCurrentIdsSync().estateId,
      phone,
    },
    manner.mergeConfirmText ?? '确定',
  )

/** The phone's clock may differ from the server's. */
const clockTolerance = 600_000

/** A suggestion without an answer is looked for in the customer's track, so that it isn't stored twice. */
export const addSuggestion = sentOnce(
  (suggestion: Body<typeof customerCenterApi.addFollowSuggestion>) =>
    customerCenterApi.addFollowSuggestion(suggestion),
  async (sentAt, { oppId, suggestionContent }) => {
    const { data } = await crmApi.getLocus({ oppId, order: 'desc', pageNo: 1, pageSize: 10 })
    return listOf<{ locusTime?: string; locusDesc?: string }>(data?.data).some(
      ({ locusTime, locusDesc }) =>
        locusDesc?.includes(suggestionContent) && toTimestampMs(locusTime) > sentAt - clockTolerance,
    )
  },
  () => Date.now(),
)
