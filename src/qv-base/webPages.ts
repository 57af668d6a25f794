/**
 * Pushes, links, QR codes and other apps may open the app's web pages with any address. Such a page is marked, and
 * gives the session's token to the app's own hosts only.
 */
import { pageStack, pageUrl, splitUrl, type Query } from '@/platform/pages'

const folder = 'qv-base/pages/webview/'
export const outsideMark = '_outside'

/** The mark comes last, where no query of the jump can lay another value over it. */
export const markOutside = (url: string) =>
  splitUrl(url).route.startsWith(folder) ? pageUrl(url, { [outsideMark]: 1 }) : url

/** A page with none below it was opened by a link or a typed address. */
export const isFromOutside = (query: Query) => outsideMark in query || pageStack().length < 2
