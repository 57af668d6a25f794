/*
 * Creates a link for chosen summaries, shows it through the callback and passes it on to a chat or
 * the clipboard. The request behind the latest link is kept, because the forward report takes its
 * business id and title from there and not from the link that is forwarded. A link is therefore
 * created first and forwarded afterwards.
 */
import { shallowRef } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { copySummaryLink, handleSummaryShareWechat } from '@/services/summaryShare'
import { createSummaryLink } from '@/services/summaryLink'
import { splitList } from '@/utils/looseFields'
import { analyticsEvents } from '@/utils/qt-analytics'
import type { ShareContentChoice } from '../components/ShareContentPopup.vue'
import { failureText } from '@/qv-base/http/failure'

export interface SharedSummaries {
  bizId: string
  /** One id or several, joined by ",". */
  summaryId: string
  summaryTitle: string
}

/** A link that shows chosen summaries to whoever has it. */
export function useSummaryLinks(bizId: () => string, showLink: (url: string) => void) {
  const shared = shallowRef<SharedSummaries>()

  async function handleSummaryShare({
    summaryId,
    summaryTitle,
  }: {
    summaryId: string
    summaryTitle?: string
  }) {
    // One object serves as the request and as what is remembered, so the report names the same
    // title that the link was made with.
    const asked = { bizId: bizId(), summaryId, summaryTitle: summaryTitle || '总结分享' }
    // The catch yields undefined, so a failure stops at the check below and the summaries of the
    // previous link stay in place.
    const url = await masked('生成中...', () => createSummaryLink(asked)).catch(error => {
      reportError('summary link', error)
      showToast(failureText(error, '生成分享链接失败'))
    })
    if (!url) return
    // Set before the link is shown, so that a forward started from there already finds its
    // summaries.
    shared.value = asked
    showLink(url)
  }

  // Ids 4 and 7 become "4,7", and their questions are joined into the title. Without summaries the
  // title is empty and the default one takes over.
  const handleOnlySummaryShare = ({ summaryIds, summaries }: ShareContentChoice) =>
    handleSummaryShare({
      summaryId: splitList(summaryIds).join(','),
      summaryTitle: summaries.map(({ question }) => question).join('、'),
    })

  const reportForward = () =>
    analyticsEvents.SalesNote.summaryForward({
      bizId: shared.value?.bizId,
      summaryTitle: shared.value?.summaryTitle,
    })
  return {
    handleSummaryShare,
    handleOnlySummaryShare,
    handleSummaryShareWechat(link: { url: string; title: string; summary: string }) {
      reportForward()
      return handleSummaryShareWechat(link)
    },
    // Reports after a successful copy, whereas the chat path above reports before it hands over.
    async handleSummaryShareCopyLink(link: { url: string }) {
      if (await copySummaryLink(link)) reportForward()
    },
  }
}
