/** Where a web page lies, and whether the bar stands above it. */
import { logNote } from '@/platform/log'
import { queryJson, queryText, queryTexts, type Query } from '@/platform/pages'
import type { Entrance } from '@/components/workbench/entrance/common'
import { parseQuery } from '@/utils/query'
import { isTrustedAddress } from '../../webPages'

/** These are about the app's own page; every other key goes on to the web page. */
const reserved = ['url', 'title', 'hideNav', 'showNav', 'isFullscreen', 'isFullscrenn', 'item']

const isYes = (value?: string) => value === '1' || value === 'true'
const isNo = (value?: string) => value === '0' || value === 'false'

const carries = (address: string, key: string) => address.includes(`?${key}=`) || address.includes(`&${key}=`)

function withPageQuery(address: string, query: Record<string, string>): string {
  const pairs = Object.entries(query)
    .filter(([key, value]) => !reserved.includes(key) && value !== '' && !carries(address, key))
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(value)}`)
  return pairs.length ? address + (address.includes('?') ? '&' : '?') + pairs.join('&') : address
}

export interface WebPage {
  src: string
  title: string
  showNav: boolean
  /** What the messages open that name no target of their own. */
  entryItem?: Entrance
}

/** Only a trusted page may hide the bar: any other could pass itself off as the app. */
export function webPageOf(query: Query, configured: boolean): WebPage {
  const texts = queryTexts(query)
  const address = queryText(query, 'url')
  const src = address && withPageQuery(address, texts)
  const asked = [texts, parseQuery(src.replace(/#.*$/, ''))]
  const isHidden = asked.some(({ hideNav, showNav }) => isYes(hideNav) || isNo(showNav))
  const isFull = asked.some(({ isFullscreen, isFullscrenn }) => isYes(isFullscreen) || isYes(isFullscrenn))
  const entryItem = queryJson<Entrance>(query, 'item')
  if (query.item && !entryItem) logNote('web page: the entrance is no JSON')
  return {
    src,
    title: texts.title ?? '',
    showNav: !isTrustedAddress(src, configured) || !(isHidden || isFull),
    entryItem,
  }
}
