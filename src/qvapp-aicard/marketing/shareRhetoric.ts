/*
 * Builds a short link to a rhetoric set and passes it to the chat app, or to the clipboard where
 * that app cannot be reached. The link carries the set id, the chosen content tags and the id of
 * the sharing user.
 */
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { canShareTo, copyText, share } from '@/platform/share'
import { isOk } from '@/qv-base/http/http'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { hostPicture } from '@/utils/pictures'
import { createShortLink } from '@/api/shortLink'
import { rhetoricShareUrl } from '@/utils/shareLinks'

async function generateShareLink(id: string, tags: string[]) {
  const userId = getLoginInfoSync().userinfo?.id ?? ''
  const { code, data } = await createShortLink({
    url: `${rhetoricShareUrl}&id=${encodeURIComponent(id)}&tags=${tags.join(',')}&userId=${userId}`,
  })
  // A refused request and an answer without a link both give an empty string, on which shareWeChat
  // stops before sharing or copying.
  return isOk(code) ? (data?.shortUrl ?? '') : ''
}

/** Shares a set to a chat; without the chat app the link is copied. */
export async function shareWeChat(id: string, name: string | undefined, tags: string[]) {
  // Neither result depends on the other, so both are fetched at once.
  const [href, hasChat] = await Promise.all([generateShareLink(id, tags), canShareTo('chat')])
  if (!href) return
  if (!hasChat)
    return copyText(href).then(
      () => showToast('链接已复制'),
      () => showToast('复制失败'),
    )
  await share('chat', {
    href,
    title: name || '说辞分享',
    summary: '给你分享了一套优秀说辞，快来学习一下吧',
    imageUrl: hostPicture('/vazaviv/vorane/share-sales-talk.jpg'),
  }).catch(error => reportError('sharing', error))
}
