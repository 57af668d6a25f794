/*
 * Keeps the card of a reception's customer and runs the actions that start from it: the star, the
 * special visit, the bind page, the customer's page and the call. The card and the star come from
 * separate requests, and the star needs the vorId that the card brings, so the card is loaded
 * first. Since a refresh replaces the card object, code that waits reads detail.visitCard anew
 * afterwards.
 */
import { getCustomerDetail, setCustomerFollow } from '@/api/customerApi'
import { getVirtualVisitDetail } from '@/api/virtualVisit'
import { submitVisitSpecial } from '@/api/visitor-order'
import { useLatest } from '@/composables/useLatest'
import { useReread, withReread } from '@/composables/useReread'
import { showToast } from '@/platform/dialogs'
import { events, useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { goBack, openPage, pageUrl, usePage } from '@/platform/pages'
import { callPhone } from '@/services/callPhone'
import { customerEvents } from '@/utils/customerEvents'
import { analyticsEvents } from '@/utils/qt-analytics'
import { useVoiceDetail } from './context'
import { customerPage, isCustomerBeneath } from './pageBeneath'

/** The customer whom the recording is about. */
export function useVisitCards() {
  const detail = useVoiceDetail()
  const page = usePage()

  async function getVisitCard(options?: { isShowToast: 'none' }) {
    const { virtualId, vorId } = detail.options
    // A recording opened without a virtualId keeps the card it has.
    if (!virtualId) return
    const { data } = await getVirtualVisitDetail(virtualId, options)
    const customer = data?.customer ?? {}
    const visit = data?.visit ?? {}
    // The whole card is replaced, but this answer knows nothing of the star. focus and valid are
    // therefore carried over, or the star would vanish with each refresh.
    detail.visitCard = {
      isAiReceptionType: detail.isAiReceptionType,
      vorId,
      bind: customer.id ?? '',
      cusName: customer.name,
      phone: customer.phone,
      avatar: customer.avatar,
      visitStatus: customer.cusStatus,
      dealStatus: customer.hasDeal,
      visitTime: visit.visitTime,
      majorSaleUser: visit.majorSaleUser,
      visitId: visit.id,
      hasVideo: visit.hasVideo,
      focus: detail.visitCard.focus,
      valid: detail.visitCard.valid,
    }
    detail.audioInfo.serviceStatus = data?.serviceStatus
  }

  const favorites = useLatest()
  async function fetchVisitCardFavorite() {
    const { vorId } = detail.visitCard
    if (!vorId) return
    const isLatest = favorites.begin()
    try {
      const { data } = await getCustomerDetail(vorId)
      // A missing focus becomes 0, so after a successful load it is no longer undefined. A failed
      // load leaves it as it was.
      if (isLatest()) Object.assign(detail.visitCard, { focus: data?.focus ?? 0, valid: data?.valid ?? 0 })
    } catch (error) {
      reportError('favourite state', error)
    }
  }

  let isChanging = false
  /** The page's refresh may replace the card at any time. */
  async function handleVisitCardFavorite() {
    const { vorId, focus: before } = detail.visitCard
    // A second tap is ignored until the first change has ended, so two opposite requests can't
    // overtake each other.
    if (!vorId || isChanging) return
    isChanging = true
    try {
      // A tap before the state is known loads it first, as otherwise there would be nothing to
      // reverse.
      if (before === undefined) await fetchVisitCardFavorite()
      const { focus, valid } = detail.visitCard
      // Either the load failed, or the customer can't be followed. A star that is already set may
      // still be removed: focus 1 with valid 0 goes on, 0 with 0 stops.
      if (focus === undefined || (!valid && !focus)) return
      // Reads that are still running carry the state from before the tap and would overwrite the
      // new star.
      favorites.invalidate()
      const follow = !focus
      // Shown before the server has answered; the catch below takes it back.
      detail.visitCard.focus = follow ? 1 : 0
      await withReread(() => setCustomerFollow({ vorId, follow }))
      showToast(follow ? '收藏成功' : '取消收藏成功')
      events.emit(customerEvents.UpdateCustomerList, { id: vorId })
    } catch (error) {
      reportError('favourite', error)
      // Written to the current card, which may be a new object by now. If the state was unknown
      // before the tap it becomes unknown again, and the next tap loads it.
      detail.visitCard.focus = before
    } finally {
      isChanging = false
    }
  }

  /** Returns whether it was saved, so that the form may close. */
  async function subVisitStatusConfirm(form: {
    visitType: string
    visitLabel: string
    specialReason: string
  }) {
    try {
      const { data } = await submitVisitSpecial({
        visitId: detail.visitCard.visitId ?? '',
        visitSpecial: true,
        ...form,
      })
      // An answer of 1 means that an approval has been started, so the visit isn't special yet.
      showToast(data === 1 ? '特殊来访已发起审批，等待审批人通过后自动更新审批状态' : '已置为特殊来访')
    } catch (error) {
      reportError('special visit', error)
      return false
    }
    // Not waited for, so the form can close while the card is still loading.
    void detail.commands.getCard()
    return true
  }

  useReread(async () => {
    // Read once before the card request, so that both steps go by the same recording type.
    const isLive = detail.isAiReceptionType
    // A staff session has no card, and asking for it would show a refusal.
    if (isLive || detail.isCardKnown) await detail.commands.getCard()
    if (isLive) await fetchVisitCardFavorite()
  })

  async function openCustomerDetails() {
    // Going back to the customer's page below avoids stacking a second one on top.
    if (isCustomerBeneath(page)) return void (await goBack())
    // A follow recording knows its customer by customerId, a panke one by vorId. For other types,
    // or when the id is empty, nothing opens.
    const query = detail.isFollowType
      ? { id: detail.followCardInfo.customerId, sourceType: 'LIST', prePage: 'VOICEDETAIL' }
      : detail.isPankeType
        ? { id: detail.pankeCard.vorId, sourceType: 'LIST' }
        : undefined
    if (query?.id) await openPage(pageUrl(`/${customerPage}`, query))
  }

  const bindVisit = () => void openPage(pageUrl('/pages/bind/index', { audioId: detail.audioInfo.audioId }))

  function callTryFn() {
    const { majorSaleUser, cusName, phone, visitTime } = detail.visitCard
    // The number dialled is that of majorSaleUser. The customer's own phone goes to the analytics
    // event.
    if (!majorSaleUser?.phone) return showToast('暂无电话号码')
    analyticsEvents.AudioDetailPage.clickCall(cusName, phone, visitTime)
    void callPhone(majorSaleUser.phone)
  }

  // The bind page reports the recording id that it was opened with, which may differ from the record's id.
  useEvent('bindResult', ({ success, audioId }) => {
    // A result without an id counts as meant for this recording. Ids are compared as strings, so
    // 12 and '12' match.
    const isShown =
      !audioId || [detail.currentId, detail.audioInfo.audioId].map(String).includes(String(audioId))
    if (success && isShown) void detail.commands.getCard()
  })

  return {
    getVisitCard,
    fetchVisitCardFavorite,
    handleVisitCardFavorite,
    subVisitStatusConfirm,
    openCustomerDetails,
    bindVisit,
    callTryFn,
  }
}
