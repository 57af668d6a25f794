/*
 * Shares a web link to a WeChat chat or to moments. A blank link ends in a toast, and a failed
 * share is logged rather than thrown, so callers get undefined either way.
 */
import { showToast } from '@/platform/dialogs'
import { logNote } from '@/platform/log'
import { share } from '@/platform/share'

interface WeChatLink {
  url?: string
  title?: string
  summary?: string
  imageUrl?: string
  scene?: string
}

export async function shareWeChatLink({
  url,
  title = '',
  summary = '',
  imageUrl = '',
  scene = 'WXSceneSession',
}: WeChatLink) {
  const href = String(url ?? '').trim()
  if (!href) return void showToast('缺少分享链接')
  try {
    await share(scene === 'WXSceneSession' ? 'chat' : 'moments', { href, title, summary, imageUrl })
  } catch (thrown) {
    // NaN for an error without a code, which matches neither number below.
    const code = Number((thrown as { code?: number } | null)?.code)
    logNote('share', code)
    if (code === -8 || code === -100) showToast({ title: '当前设备未安装微信', mask: true })
  }
}
