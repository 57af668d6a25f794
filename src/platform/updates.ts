import { openPage } from './pages'
import { facility, PhoneError } from './phone'
import { phoneFacts } from './storage'

export interface UpdateInfo {
  /** Below 0 failed, 0 none, above 0 there is one. */
  code: number
  url: string
  version: string
  contents: string
  message: string
  is_silently: boolean
  is_mandatory: boolean
  show_dialog: boolean
}

export const noUpdate: UpdateInfo = {
  code: 0,
  url: '',
  version: '',
  contents: '',
  message: '',
  is_silently: false,
  is_mandatory: false,
  show_dialog: false,
}

export const upgradeRoutes: readonly string[] = ['platform/updates/upgrade']

const patience = 5 * 60_000
/** A build is known by the name of its first script. */
const buildOf = (page: Document) =>
  page.querySelector('script[type="module"][src]')?.getAttribute('src')?.split('/').at(-1) ?? ''
const running = buildOf(document)

/** What has just been loaded is the newest. */
let asked = Date.now()
let offered = ''

async function newerBuild(isUrgent: boolean) {
  // The app asks after every page move, and a build is not that new.
  if (isUrgent || Date.now() - asked > patience) {
    const page = await fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(10_000) })
    if (!page.ok) throw new PhoneError('failed', '检查更新失败')
    asked = Date.now()
    offered = buildOf(new DOMParser().parseFromString(await page.text(), 'text/html'))
  }
  return offered && offered !== running ? offered : ''
}

const updates = facility('updates', {
  /** `isUrgent`: code of the running build is missing, so the last response no longer counts. */
  async checkUpdate(isUrgent = false): Promise<UpdateInfo | undefined> {
    const version = (await newerBuild(isUrgent)).replace(/^index-|\.js$/g, '')
    return version ? { ...noUpdate, code: 1, version, show_dialog: true } : noUpdate
  },

  /** For addresses of the scheme "cloud"; '' where there is no such storage. */
  async cloudFileUrl(_url: string): Promise<string> {
    return ''
  },

  /** In a browser the new build is there already: it only has to be loaded. */
  async installUpdate(_filePath: string): Promise<void> {
    location.reload()
  },

  /** Settles when the page is open. */
  async openUpgradePage(update?: UpdateInfo): Promise<void> {
    phoneFacts.set('update', update)
    const opened = await openPage(`/${upgradeRoutes[0]}`)
    if (!opened.ok) throw opened.error
  },
})

export const { checkUpdate, cloudFileUrl, installUpdate, openUpgradePage } = updates
