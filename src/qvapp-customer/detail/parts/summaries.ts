import { addPopup } from '@/components/page/addPopup'
import { useVoiceDetailEvent } from '@/composables/useVoiceDetailEvent'
import { ask } from '@/platform/dialogs'
import { definePart } from '../context'
import { copySummaryLink, handleSummaryShareWechat } from '@/services/summaryShare'
import { voiceDetailEvents } from '@/utils/customerEvents'

/** What the journey asks of the page about one of its summaries: to share it, or to delete it. */
export default definePart(detail => {
  const sharePopup = addPopup<{ show(url: string): void }>(detail, {
    id: 'summary-share',
    load: () => import('@/pages/voice-detail/components/SummarySharePopup.vue'),
    props: () => ({ onShareWechat: handleSummaryShareWechat, onCopyLink: copySummaryLink }),
  })

  // After a reload the journey loads later than the choice arrives.
  useVoiceDetailEvent(voiceDetailEvents.checkTemplate, choice => {
    if (choice.source === 'customer') detail.chosenTemplates = choice
  })

  return {
    showSummaryShare: url => sharePopup.use(popup => popup.show(url)),
    async handleSummaryDelete({ type = 'summary' } = {}) {
      if (type !== 'summary') return
      const isSure = await ask({
        title: '操作提示',
        content: '确定删除当前总结吗？',
        cancelText: '取消',
        confirmText: '确定删除',
        danger: true,
      })
      if (isSure) await detail.commands.removeCurrentSummary()
    },
  }
})
