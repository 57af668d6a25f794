import { defineAsyncComponent, ref } from 'vue'
import { ask } from '@/platform/dialogs'
import { definePart } from '../detailParts'
import { copySummaryLink, handleSummaryShareWechat } from '../summaryShare'

const SummarySharePopup = defineAsyncComponent(
  () => import('@/pages/voice-detail/components/SummarySharePopup.vue'),
)

/** What the journey asks of the page about one of its summaries: to share it, or to delete it. */
export default definePart(detail => {
  detail.offer({
    async handleSummaryDelete({ type = 'summary' } = {}) {
      if (type !== 'summary') return
      const isSure = await ask({
        title: '操作提示',
        content: '确定删除当前总结吗？',
        cancelText: '取消',
        confirmText: '确定删除',
        confirmColor: 'var(--bad)',
      })
      if (isSure) await detail.commands.removeCurrentSummary?.()
    },
  })

  interface Popup {
    show(url: string): void
  }
  let popup: Popup | null = null
  const firstLink = ref('')
  function attach(view: Popup | null) {
    if (view && !popup) view.show(firstLink.value)
    popup = view
  }
  detail.offer({
    showSummaryShare(url) {
      if (popup) popup.show(url)
      else firstLink.value = url
    },
  })
  detail.add('popups', {
    id: 'summary-share',
    view: SummarySharePopup,
    when: () => Boolean(firstLink.value),
    props: () => ({
      ref: attach,
      onShareWechat: handleSummaryShareWechat,
      onCopyLink: copySummaryLink,
    }),
  })
})
