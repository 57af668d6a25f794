/*
 * Adds the menu entry for sharing and returns three functions that hand their work to one
 * late-loaded view of sheets.
 */
import { addPopup } from '@/components/page/addPopup'
import { hasTranscript } from '@/utils/recordingLabels'
import type { SentenceChoice } from '../commands'
import { definePart } from '../context'

interface Sheets {
  openShareDownload(): void
  onShareVoice(choice: SentenceChoice): void
  handleSummaryShare(summary: { summaryId: string; summaryTitle?: string }): void
}

/** Links, posters and files of a recording. */
export default definePart(detail => {
  const sheets = addPopup<Sheets>(detail, {
    id: 'sharing',
    load: () => import('../components/ShareSheets.vue'),
  })
  detail.add('menu', {
    id: 'share',
    order: 20,
    icon: 'i-hlv-uni-share',
    text: '分享与下载',
    // All three must hold, so a visit whose status has no transcript shows no entry.
    when: () => detail.isVisitType && detail.isShare && hasTranscript(detail.audioInfo.status),
    run: () => detail.commands.openShareDownload(),
  })

  return {
    openShareDownload: () => sheets.use(view => view.openShareDownload()),
    // The callback holds the chosen sentences until `use` hands it the view.
    onShareVoice: choice => sheets.use(view => view.onShareVoice(choice)),
    handleSummaryShare: summary => sheets.use(view => view.handleSummaryShare(summary)),
  }
})
