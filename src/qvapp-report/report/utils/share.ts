/*
 * Builds the web link of a report, shortens it, and shares it to a chat or copies it. When sharing
 * fails, the error is logged and the user gets either a message or the copied link.
 */
import { createShortLink } from '@/api/shortLink'
import { BaseUrlOem } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { canShareTo, copyText, share } from '@/platform/share'
import { isOk } from '@/qv-base/http/http'
import { firstText } from '@/utils/looseFields'
import { hostPicture } from '@/utils/pictures'

/**
 * Encoding keeps an id such as `a&b` one query value, `a%26b`.
 */
export const reportLink = (id: string) => `${BaseUrlOem.web}/report/detail?id=${encodeURIComponent(id)}`

/** Falls back to the long link. */
export async function shorten(url: string): Promise<string> {
  const answer = await createShortLink({ url }).catch(error => reportError('short link', error))
  return (answer && isOk(answer.code) && firstText(answer.data, 'shortUrl', 'url', 'shorturl')) || url
}

const copyLink = (link: string) =>
  copyText(link).then(
    () => showToast('报告链接已复制，可前往微信分享'),
    error => {
      reportError('copy', error)
      showToast(error?.reason === 'notAvailable' ? '当前环境不支持自动复制' : '复制失败，请手动分享')
    },
  )

/** Shares to a chat, or copies the link where that is not possible. Returns whether it was shared. */
export async function shareReportLink(href: string, title: string, summary: string): Promise<boolean> {
  try {
    if (await canShareTo('chat')) {
      await share('chat', {
        href,
        title,
        summary,
        imageUrl: hostPicture('/field/aicard/report/report-logo.png'),
      })
      return true
    }
  } catch (error) {
    reportError('share to WeChat', error)
    // These two codes end the attempt with a message and no copy. Any other failure goes on to
    // copying the link.
    if ([-8, -100].includes(Number(firstText(error, 'code')))) {
      showToast('未检测到微信客户端')
      return false
    }
  }
  // The result stays false even when the copy succeeds, as it only tells about sharing.
  await copyLink(href)
  return false
}
