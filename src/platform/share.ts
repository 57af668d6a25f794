import { sourceUrl } from './files'
import { facility, PhoneError } from './phone'
import { afterTap } from './share/afterTap'

type Shared =
  | { text: string }
  | { href: string; title: string; summary?: string; imageUrl?: string }
  | { image: string; title?: string; summary?: string }
  | {
      miniProgram: { id: string; path: string; type?: 0 | 2; webUrl?: string }
      title: string
      imageUrl?: string
    }
export type Receiver = 'chat' | 'moments' | 'notes' | 'system'

/** As a phone fails that has not the chat app. */
const notInstalled = () => new PhoneError('notAvailable', '未检测到可分享的应用', -8)

/** For pages without a right to the clipboard. */
function copyFromField(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.cssText = 'position:fixed;top:0;opacity:0;pointer-events:none'
  document.body.append(field)
  const focused = document.activeElement as HTMLElement | null
  field.select()
  const done = document.execCommand('copy')
  field.remove()
  focused?.focus?.({ preventScroll: true })
  // An empty text can't be selected.
  if (!done && text) throw new DOMException('复制失败', 'NotAllowedError')
}

async function copy(text: string | Promise<string>) {
  try {
    // The clipboard itself waits for the text, so the tap still counts.
    if (typeof text === 'string' || typeof ClipboardItem === 'undefined')
      return await navigator.clipboard.writeText(await text)
    const blob = text.then(ready => new Blob([ready], { type: 'text/plain' }))
    // A clipboard that refuses at once never waits for the text, which may fail later.
    blob.catch(() => {})
    await navigator.clipboard.write([new ClipboardItem({ 'text/plain': blob })])
  } catch {
    copyFromField(await text)
  }
}

async function shareData(what: Shared): Promise<ShareData> {
  if ('text' in what) return { text: what.text }
  if ('href' in what) return { url: what.href, title: what.title, text: what.summary }
  if ('miniProgram' in what) {
    if (!what.miniProgram.webUrl) throw notInstalled()
    return { url: what.miniProgram.webUrl, title: what.title }
  }
  const picture = await fetch(await sourceUrl(what.image))
  if (!picture.ok) throw new PhoneError('failed', '图片加载失败')
  const blob = await picture.blob()
  const name = `${what.title || '图片'}.${blob.type.split('/')[1]?.replace('jpeg', 'jpg') || 'png'}`
  return { files: [new File([blob], name, { type: blob.type })], title: what.title, text: what.summary }
}

const sharing = facility('share', {
  async copyText(text: string | Promise<string>): Promise<void> {
    await afterTap(() => copy(text), '内容已准备好，点击复制', '复制')
  },

  async share(_to: Receiver, what: Shared): Promise<void> {
    if (!navigator.share) throw notInstalled()
    const data = await shareData(what)
    if (data.files && !navigator.canShare?.(data)) throw notInstalled()
    await afterTap(() => navigator.share(data), '内容已准备好，点击分享', '分享')
  },

  /** Is the app there? */
  async canShareTo(_to: 'chat' | 'notes'): Promise<boolean> {
    if (!navigator.share) throw notInstalled()
    return true
  },

  async openMiniProgram(_program: { id: string; path: string; type?: 0 | 2 }): Promise<void> {
    throw notInstalled()
  },
})

export const { share, openMiniProgram } = sharing
/**
 * The empty text too. Hand over the promise of a text that takes a while, not its result. When that fails, its own error
 * is thrown, not one of the clipboard.
 */
export async function copyText(text: string | Promise<string>): Promise<void> {
  await Promise.all([text, sharing.copyText(text)])
}
export const canShareTo = (to: 'chat' | 'notes'): Promise<boolean> =>
  sharing.canShareTo(to).catch(() => false)
