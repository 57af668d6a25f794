/** Which back end this build talks to and which edition of the app it is. Read-only while the app runs. */

type Environment = 'default' | 'prod' | 'test' | 'dev' | 'local'

interface Endpoints {
  vorane: string
  track: string
  oss: string
}

export interface EditionRecord {
  sourcePlatform: string
  sourceTrack: string
  primaryAppId: string
  appName: string
  /** Base of the edition's web site, without a trailing "/". */
  web: string
  /** Base of the share pages, with a trailing "/". */
  share: string
  bindCardImg: string
  docService: string
  docPrivacy: string
  docVoiceprintRules: string
  docConfidentiality: string
  customIndexPullimg: string
  baseUrlConfigInfo?: Partial<Record<Environment, { vorane: string }>>
}

const settings = import.meta.env as Record<string, string | undefined>
const setting = (name: string, otherwise = '') => settings[`VITE_${name}`] ?? otherwise

const origin = globalThis.location?.origin ?? ''

const oss = setting('OSS')
const production = { vorane: setting('PROD_API'), track: setting('PROD_TRACK'), oss }
const testing = { vorane: setting('TEST_API'), track: setting('TEST_TRACK'), oss }
const development = { ...testing, vorane: setting('DEV_API') }

const environments: Record<Environment, Endpoints> = {
  default: development,
  prod: production,
  test: testing,
  dev: development,
  // The local back end answers everything on the app's own address.
  local: { vorane: origin, track: origin, oss: `${origin}/oss` },
}

const env = setting('ENV', 'local') as Environment
const endpoints = environments[env] ?? environments.default
const isLocal = env === 'local'
const editionApi = setting('EDITION_API')
const web = setting('WEB', isLocal ? `${origin}/web` : '')

export const BaseUrlOem: Readonly<EditionRecord> = {
  sourcePlatform: setting('SOURCE_PLATFORM', 'VORANE'),
  sourceTrack: setting('SOURCE_TRACK'),
  primaryAppId: setting('PRIMARY_APP_ID', 'VORANE'),
  appName: setting('APP_NAME', '案场工作台'),
  web,
  share: setting('SHARE', isLocal ? `${origin}/#/` : ''),
  bindCardImg: setting('BIND_CARD_IMG', `${endpoints.oss}/app/bind-card.png`),
  docService: setting('DOC_SERVICE', `${web}/docs/service`),
  docPrivacy: setting('DOC_PRIVACY', `${web}/docs/privacy`),
  docVoiceprintRules: setting('DOC_VOICEPRINT', `${web}/docs/voiceprint`),
  docConfidentiality: setting('DOC_CONFIDENTIALITY', `${web}/docs/confidentiality`),
  customIndexPullimg: setting('CUSTOMER_PULL_IMG', `${endpoints.oss}/app/customer-pull.png`),
  ...(editionApi && { baseUrlConfigInfo: { [env]: { vorane: editionApi } } }),
}

/** Pages that may lie with other services: their hosts are none of the app's own. Empty: not offered. */
export const servicePages = {
  help: setting('DOC_HELP', isLocal ? `${web}/docs/help` : ''),
  campaignGuide: setting('DOC_CAMPAIGN', isLocal ? `${web}/docs/campaign` : ''),
  conversionForm: setting('CONVERSION_FORM', isLocal ? `${web}/conversion-form` : ''),
}

/** The social note platform: its web page, and the file-host picture that shared notes carry. */
export const notePlatform = {
  explorePage: setting('NOTE_EXPLORE_PAGE', 'https://www.xiaohongshu.com/explore'),
  cover: setting('NOTE_COVER', '/house/note-cover.png'),
}

/** Chat accounts of the servers: only their cards may send requests. While the list is empty, each request asks first. */
export const noticeAccounts: readonly string[] = setting('NOTICE_ACCOUNTS', isLocal ? 'im_assistant' : '')
  .split(',')
  .map(account => account.trim())
  .filter(Boolean)

/** What the Wi-Fi editors of the badge service pages start from. */
export const badgeWifiPreset = { ssid: setting('BADGE_WIFI_SSID'), key: setting('BADGE_WIFI_KEY') }

const QuickTrackingOem = {
  host: setting('ANALYTICS_HOST'),
  ios: setting('ANALYTICS_IOS'),
  android: setting('ANALYTICS_ANDROID'),
}

/** "hlv": the app, with the sales module inside it. "vorane": the sales module by itself. */
export const appNameTag = setting('APP_NAME_TAG') === 'vorane' ? 'vorane' : 'hlv'

export const AppConfig = Object.freeze({
  env,
  miniProgramId: setting('WX_MINI_PROGRAM_ID'),
  ...endpoints,
  ...BaseUrlOem,
  developType: 'mobile',
  quickTracking: { ...QuickTrackingOem },
})

let editionTest: () => boolean = () => false

/** The session hands over its test: configuration itself knows no user. */
export function provideEditionTest(test: () => boolean) {
  editionTest = test
}

/** Does the signed-in user work with the sibling badge line? Ask at every call; the answer changes with the tenant. */
export const isLunexEdition = () => editionTest()

const hostOf = (address: string) => {
  try {
    return new URL(address).host
  } catch {
    return ''
  }
}

// Not every value is an address, and each error thrown here would have the browser read the whole app once more.
const ownHosts = new Set(
  [...Object.values(endpoints), ...Object.values(BaseUrlOem), editionApi]
    .map(String)
    .filter(value => /^https?:/i.test(value))
    .map(hostOf),
)

/** Only there may the session token go with an address that came from outside. */
export function isOwnAddress(address: string): boolean {
  try {
    const { protocol, host, hostname, username, password } = new URL(address)
    const isLocalhost = ['localhost', '127.0.0.1', '[::1]'].includes(hostname)
    const isSecure = protocol === 'https:' || (protocol === 'http:' && isLocalhost)
    return isSecure && !username && !password && ownHosts.has(host)
  } catch {
    return false
  }
}
