import { showToast } from '@/platform/dialogs'
import { copyText as copyToClipboard, share } from '@/platform/share'
import { hostPicture } from '@/utils/pictures'
import type { VisitRecord } from './state'

const sharePicture = hostPicture('/vazaviv/vorane/summary-share.png')

/** The summary that the journey wants to share. */
export interface SummaryShareRequest {
  summaryId?: string
  bizId?: string
  track?: {
    id?: string
    sourceKey?: string
    longAudioId?: string
    audioId?: string
    audioIds?: string[]
  }
  /** The long recording of the chosen visit. */
  visitDetailLongAudioId?: string
}

/** The recording that the summary belongs to; "" when none is known. */
export function summaryBizId(request: SummaryShareRequest, newest: VisitRecord): string {
  const { bizId, track, visitDetailLongAudioId } = request
  const ofAll = track?.sourceKey?.toLowerCase() === 'all' ? newest.longAudioId : ''
  return String(bizId || track?.longAudioId || visitDetailLongAudioId || ofAll || '')
}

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
    console.warn('微信分享失败:', thrown)
    showToast('分享失败')
  }
}

export async function copySummaryLink({ url }: { url: string }) {
  try {
    await copyToClipboard(url)
    showToast('复制成功')
  } catch (error) {
    console.warn('copy', error)
    showToast('复制失败')
  }
}
