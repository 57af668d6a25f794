import { getSummaryPage, type SummaryTab } from '@/api/summaryApi'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { listOf } from '@/qv-base/http/dataOf'
import type { SentenceChoice } from './commands'
import type { ShareContentChoice } from './components/ShareContentPopup.vue'
import type { ShareOptions } from '@/components/recording/sharing/SharePopup.vue'
import { useVoiceDetail } from './context'
import { useDownloads } from './sharing/useDownloads'
import type { SharedPassage } from '@/components/recording/sharing/caseShare'
import { usePassageShare } from './sharing/usePassageShare'
import { endOf } from './transcriptRules'
import { useSummaryLinks } from './sharing/useSummaryLinks'

/** The sheets through which a recording leaves the page. */
export interface ShareViews {
  content(options: { summaryList: SummaryTab[]; shareContent?: ShareContentChoice }): void
  passage(options: ShareOptions): void
  closePassage(): void
  summaryLink(url: string): void
  summaryDownload(list: SummaryTab[]): void
  poster(passage: SharedPassage, reason: string): void
  colleagues(caseShareRecordId: string): void
}

/** From the sheet "分享与下载" to a link, a poster, a colleague or a file. */
export function useShareDownload(views: ShareViews) {
  const detail = useVoiceDetail()
  const links = useSummaryLinks(() => detail.audioInfo.audioId ?? '', views.summaryLink)
  let shown: SentenceChoice | undefined
  const { onItemShare } = usePassageShare({
    showPoster: views.poster,
    showColleagues: views.colleagues,
    // Another passage may be about to be shared by then.
    close: choice => choice === shown && views.closePassage(),
  })

  /** All but those that failed. */
  async function withSummaries(show: (list: SummaryTab[]) => void) {
    const { audioId = '' } = detail.audioInfo
    // Nothing else may be opened until the sheet comes.
    const request = () => getSummaryPage({ bizId: audioId, bizType: detail.options.sourceType })
    try {
      const { data } = await masked('', request)
      if (audioId === detail.audioInfo.audioId)
        show(listOf(data?.content).filter(({ status }) => status === 0 || status === 1))
    } catch (error) {
      // The request has shown its failure.
      reportError('summaries to share', error)
    }
  }

  let shareContent: ShareContentChoice | undefined
  const handleShareContent = () =>
    withSummaries(list =>
      views.content({ summaryList: list.filter(({ status }) => status === 1), shareContent }),
    )
  function handleContentConfirm(choice: ShareContentChoice) {
    shareContent = choice
    if (choice.onlySummary) void links.handleOnlySummaryShare(choice)
    else detail.commands.selectSentences({ shareContent: choice })
  }
  detail.onSwitch(() => (shareContent = undefined))

  function onShareVoice(choice: SentenceChoice) {
    const { texts, range, isAllSelected, modeOptions } = choice
    shown = choice
    views.passage({
      beginTime: texts[0]?.beginTime ?? 0,
      endTime: endOf(texts),
      range,
      isAllSelected,
      shareContent: modeOptions.shareContent,
      typed: modeOptions.typed,
      id: detail.audioInfo.id,
      onItem: (channel, title, reason) => void onItemShare(choice, channel, title, reason),
    })
  }
  /** Another stretch, with the same summaries and texts. */
  function reSelect({ shareContent, typed }: ShareOptions) {
    views.closePassage()
    detail.commands.selectSentences({ shareContent, typed })
  }

  return {
    ...links,
    ...useDownloads(),
    handleShareContent,
    handleContentConfirm,
    handleDownloadSummary: () => withSummaries(views.summaryDownload),
    onShareVoice,
    reSelect,
  }
}
