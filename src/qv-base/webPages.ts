/**
 * The only way to open a web page. An address is trusted when it is configuration from the app's own servers or one of
 * `knownPages`; only then does it get the token, placeholder values, microphone and camera, and may hide the bar.
 * Anybody can write a route, so trust is never part of one: it is kept in memory for the page being opened.
 */
import { BaseUrlOem, isOwnAddress } from '@/config/baseUrl'
import { openPage, pageUrl, splitUrl, usePage, type Moved } from '@/platform/pages'
import { mergeQuery } from '@/utils/query'
import { getToken } from './utils/store'

const folder = 'qv-base/pages/webview/'

export interface WebPageOptions {
  title?: string
  /**
   * The address is configuration: an entrance, a toolbar menu, a service's configured address. Never set this for a
   * link in a text, message, model answer, push or QR code, or for an address read from a route.
   */
  configured?: boolean
  /** "enIntroWebview" adds the token to a trusted address; the back button of "direct-back" leaves at once. */
  view?: 'webview' | 'enIntroWebview' | 'direct-back'
  /** Further values for the page's query, such as `hideNav` or `item`. */
  query?: Record<string, unknown>
}

const configuredUrls = new Set<string>()

/** Opens a route that came from configuration, so that its page may trust the addresses in its query. */
export async function openConfiguredPage(url: string): Promise<Moved> {
  configuredUrls.add(url)
  try {
    return await openPage(url)
  } finally {
    configuredUrls.delete(url)
  }
}

/** Whether this page was opened by `openConfiguredPage`. Call it in the page's setup; it is false after a reload. */
export const useIsConfigured = (): boolean => configuredUrls.has(usePage().entry.url)

/** The route of a web page, for tables of routes. By itself it grants no trust. */
export const webPageUrl = (address: string, { title, view = 'webview', query }: WebPageOptions = {}) =>
  pageUrl(`/${folder}${view}`, { url: address, title, ...query })

export function openWebPage(address: string, options: WebPageOptions = {}): Promise<Moved> {
  const url = webPageUrl(address, options)
  return options.configured ? openConfiguredPage(url) : openPage(url)
}

const pageOf = (address: string) => {
  const { origin, pathname } = new URL(address)
  return origin + pathname
}

/**
 * The pages that take the session token from the app itself. An own host alone is not enough, because its short links
 * lead to any other host. An address with a "#" is left out: its document holds further pages.
 */
const knownPages = [`${BaseUrlOem.web}/summary`, BaseUrlOem.docConfidentiality]
  .filter(address => /^https?:[^#]+$/i.test(address))
  .map(pageOf)

export const isTrustedAddress = (address: string, configured = false) =>
  configured || (isOwnAddress(address) && knownPages.includes(pageOf(address)))

/** Adds the session token to a trusted address. */
export function withSessionToken(address: string, configured = false): string {
  const token = getToken()
  if (!token || !isTrustedAddress(address, configured)) return address
  // Some configured pages read their query behind the "#".
  if (configured) return mergeQuery(address, { token })
  // Here the token stays before it, because a redirect would pass on what stands behind the "#".
  const [page] = address.split('#', 1)
  return mergeQuery(page, { token }) + address.slice(page.length)
}

export const isWebPageRoute = (url: string) => splitUrl(url).route.startsWith(folder)
