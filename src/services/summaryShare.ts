import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { copyText as copyToClipboard, share } from '@/platform/share'
import { hostPicture } from '@/utils/pictures'

const sharePicture = hostPicture('/vazaviv/vorane/summary-share.png')

export async function handleSummaryShareWechat({
  url,
  title,
  summary,
}: {
  url: string
  title?: string
  summary?: string
}) {
  try {
    await share('chat', {
      href: url,
      title: title || '总结分享',
      summary: summary || '来自录音分析的AI总结',
      imageUrl: sharePicture,
    })
    showToast('分享成功')
  } catch (thrown: any) {
    if (thrown?.reason === 'cancelled') return
    reportError('share to WeChat', thrown)
    showToast('分享失败')
  }
}

/** Returns whether the link was copied. */
export async function copySummaryLink({ url }: { url: string }) {
  try {
    await copyToClipboard(url)
    showToast('复制成功')
    return true
  } catch (error) {
    reportError('copy', error)
    showToast('复制失败')
    return false
  }
}
