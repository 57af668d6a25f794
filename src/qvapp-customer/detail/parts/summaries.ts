import { defineAsyncComponent, ref, type Component } from 'vue'
import { ask } from '@/platform/dialogs'
import { definePart } from '../detailParts'
import { copySummaryLink, handleSummaryShareWechat } from '../summaryShare'

/** The recording page's sheet, once that page has it. */
const [loadSheet] = Object.values(
  import.meta.glob<Component>('@/pages/voice-detail/components/SummarySharePopup.vue', { import: 'default' }),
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
  if (!loadSheet) return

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
    view: defineAsyncComponent(loadSheet),
    when: () => Boolean(firstLink.value),
    props: () => ({
      ref: attach,
      onShareWechat: handleSummaryShareWechat,
      onCopyLink: copySummaryLink,
    }),
  })
})
