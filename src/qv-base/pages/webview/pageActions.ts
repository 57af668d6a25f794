/** What an embedded page may ask of the app. */
import { openEntrance, type Entrance } from '@/components/workbench/entrance/common'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { logNote, reportError } from '@/platform/log'
import { copyText } from '@/platform/share'
import { shareWeChatLink } from '@/utils/shareWeChatLink'
import { downloadFile, saveImage } from './fileActions'
import { readMessage } from './messages'

declare module '@/platform/events' {
  interface Events {
    /** An embedded editor has saved the text of a summary. */
    summaryUpdated: { id?: unknown; content?: unknown }
  }
}

export interface WebPageHost {
  entryItem?: Entrance
  /** `entryItem` came from configuration, not from a link. */
  isEntryTrusted: boolean
  /** The embedded page's own address is trusted. */
  isPageTrusted?: boolean
  sendSafeArea(): void
}
type Action = (payload: Record<string, any>, host: WebPageHost) => unknown

function entranceOf(item: unknown): Entrance | undefined {
  if (typeof item !== 'string') return item as Entrance | undefined
  try {
    return JSON.parse(item)
  } catch {
    return undefined
  }
}

async function openItem({ item, buttonTitle }: Record<string, any>, host: WebPageHost) {
  const entrance = item ? entranceOf(item) : host.entryItem
  if (!entrance || typeof entrance !== 'object') return logNote('web page: no entrance to open')
  // The default entrance of a page that a link opened is the link's, however trusted the embedded page is.
  const source = item ? host.isPageTrusted && 'trustedPage' : host.isEntryTrusted && 'server'
  await openEntrance(entrance, null, buttonTitle || entrance.name, source || 'outside')
}

async function shareLink(payload: Record<string, any>) {
  const config = payload.shareConfig || payload.payload || payload
  if (typeof config !== 'object') return logNote('web page: nothing to share')
  await shareWeChatLink(config)
}

async function copyLink({ url, link }: Record<string, any>) {
  const text = url || link
  if (!text) return showToast({ title: '缺少链接', icon: 'none' })
  await copyText(String(text))
  showToast({ title: '链接已复制', icon: 'none' })
}

const sendSafeArea: Action = (_, host) => host.sendSafeArea()

export const pageActions: Readonly<Record<string, Action>> = {
  requestSafeArea: sendSafeArea,
  getSafeArea: sendSafeArea,
  goPage: openItem,
  openModule: openItem,
  navigate: openItem,
  share: shareLink,
  copyLink,
  downloadFile,
  saveImage,
  close: () => goBackOrHome(),
  summaryUpdate: (payload, { isPageTrusted }) => isPageTrusted && events.emit('summaryUpdated', payload),
}

/** Never throws: the page stays usable whatever a message brings. */
export async function handleMessage(data: unknown, host: WebPageHost): Promise<void> {
  const message = readMessage(data)
  if (!message) return
  const { action, payload } = message
  if (!Object.hasOwn(pageActions, action))
    return logNote('unknown message of a web page', action.slice(0, 40))
  try {
    await pageActions[action](payload, host)
  } catch (error) {
    reportError('web page message', error, action)
  }
}
