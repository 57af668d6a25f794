import { facility, inShell, PhoneError } from './phone'
import { afterTap } from './share/afterTap'

const patience = 2000
const schemeOf = (url: string) => /^\s*([a-z][a-z\d+.-]*):/i.exec(url)?.[1].toLowerCase() ?? ''
/** Addresses that would run or show something inside the app instead of opening another one. */
const ownSchemes = ['', 'javascript', 'data', 'blob', 'file', 'about', 'filesystem', 'view-source']

function follow(url: string) {
  const link = document.createElement('a')
  link.href = url
  link.click()
}

async function openTab(url: string) {
  // Nothing is blocked in a phone shell or while a tap is handled.
  if (inShell || window.event) return void window.open(url, '_blank', 'noopener,noreferrer')
  // "noopener" would hide whether the new tab was blocked.
  const tab = window.open(url, '_blank')
  if (!tab) throw new DOMException('浏览器没有打开新页面', 'NotAllowedError')
  tab.opener = null
}

const apps = facility('apps', {
  /** Settles when the dial screen is open. */
  async dial(number: string): Promise<void> {
    const digits = String(number).replace(/[^\d+*#,;]/g, '')
    if (!digits) throw new PhoneError('failed', '电话号码为空')
    follow(`tel:${encodeURIComponent(digits)}`)
  },

  /** A scheme or store address. Nothing tells a browser of other apps but that one of them comes in front. */
  openUrl(url: string): Promise<void> {
    const scheme = schemeOf(url)
    if (scheme === 'http' || scheme === 'https') return apps.openBrowser(url)
    if (ownSchemes.includes(scheme)) return Promise.reject(new PhoneError('refused', `无法打开：${url}`))
    return new Promise((resolve, reject) => {
      const over = new AbortController()
      const end = (settle: () => void) => () => {
        clearTimeout(timer)
        over.abort()
        settle()
      }
      const timer = setTimeout(
        end(() => reject(new PhoneError('notFound', '未安装该应用'))),
        patience,
      )
      addEventListener('blur', end(resolve), over)
      document.addEventListener('visibilitychange', end(resolve), over)
      follow(url)
    })
  },

  async openBrowser(url: string): Promise<void> {
    if (!/^https?:\/\//i.test(url)) throw new PhoneError('refused', `不是网页地址：${url}`)
    await afterTap(() => openTab(url), '页面已准备好，点击打开', '打开')
  },

  async isInstalled(_app: { pname: string; action: string }): Promise<boolean> {
    throw new PhoneError('notAvailable', '浏览器无法查询其他应用')
  },

  async openApp(packageId: string, extra: Record<string, unknown> = {}): Promise<void> {
    if (!/^[\w.]+$/.test(packageId)) throw new PhoneError('refused', `应用标识无效：${packageId}`)
    if (!/Android/.test(navigator.userAgent))
      throw new PhoneError('notAvailable', '当前浏览器无法打开其他应用')
    const extras = Object.entries(extra).map(
      ([name, value]) => `S.${encodeURIComponent(name)}=${encodeURIComponent(String(value))};`,
    )
    return apps.openUrl(`intent:#Intent;package=${packageId};${extras.join('')}end`)
  },
})

export const { dial, openUrl, openBrowser, isInstalled, openApp } = apps
