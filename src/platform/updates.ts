import { buildOnServer, downloadApp, runningBuild, startFromServer } from './appFiles'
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
/** What has just been loaded is the newest. */
let asked = Date.now()
let offered = ''
// A newer build has just been downloaded.
if (import.meta.env.PROD) navigator.serviceWorker?.addEventListener('controllerchange', () => (asked = 0))

async function newerBuild(isUrgent: boolean) {
  // The app asks after every page move, and a build is not that new.
  if (isUrgent || Date.now() - asked > patience) {
    offered = await buildOnServer().catch(() => {
      throw new PhoneError('offline', '网络不可用，请联网后重试')
    })
    asked = Date.now()
  }
  return offered && offered !== runningBuild ? offered : ''
}

const updates = facility('updates', {
  /** `isUrgent`: somebody waits for the answer, so the last response no longer counts. */
  async checkUpdate(isUrgent = false): Promise<UpdateInfo | undefined> {
    const version = (await newerBuild(isUrgent)).replace(/^index-|\.js$/g, '')
    if (version) void downloadApp().catch(() => {})
    return version ? { ...noUpdate, code: 1, version, show_dialog: true } : noUpdate
  },

  /** For addresses of the scheme "cloud"; '' where there is no such storage. */
  async cloudFileUrl(_url: string): Promise<string> {
    return ''
  },

  /** What an update without an address needs: the new build, as far as this browser can keep it. */
  async downloadUpdate(onProgress?: (share: number) => void): Promise<void> {
    await newerBuild(true)
    await downloadApp(onProgress).catch(() => newerBuild(true))
    await startFromServer()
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

export const { checkUpdate, cloudFileUrl, downloadUpdate, installUpdate, openUpgradePage } = updates
