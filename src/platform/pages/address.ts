/** The address before the "#". What stands behind it belongs to the page stack (history.ts). */
import { cutQuery, decoded } from './query'

const launchKey = 'launch'

export function launchTextOfAddress(): string {
  return decoded(cutQuery(location.search.slice(1))[launchKey] ?? '')
}

/** Starts the app anew, as if another app had handed over this text. */
export function startWithLaunchText(text: string): void {
  location.assign(`${location.pathname}?${launchKey}=${encodeURIComponent(text)}`)
}

export function removeLaunchText(): void {
  const left = location.search
    .slice(1)
    .split('&')
    .filter(piece => piece && piece.split('=')[0] !== launchKey)
  const search = left.length ? `?${left.join('&')}` : ''
  history.replaceState(history.state, '', location.pathname + search + location.hash)
}
