/** The usage tracker: queues page views, taps and custom events and posts them in batches. It never disturbs a page. */
import { AppConfig } from '@/config/baseUrl'
import { isAppShown, onAppHide, whenQuiet } from '@/platform/app'
import { send } from '@/platform/http'
import { logNote } from '@/platform/log'
import { maskSecrets } from '@/platform/mask'
import { pageStack, pageTitle } from '@/platform/pages'
import { screenInfo } from '@/platform/screen'
import { storage } from '@/platform/storage'
import { networkType, systemInfo } from '@/platform/system'
import { isRecord } from './looseFields'

/**
 * An event as it waits in the queue. `formatEvent` reads only the type, path, title, `ref`,
 * `duration` and `eventData`, so a new fact has to travel in `eventData` to reach the collector.
 */
export interface QueuedEvent {
  eventType: string
  pagePath?: string
  pageTitle?: string
  ref?: string
  /** s */
  duration?: number
  eventData?: Record<string, unknown>
  timestamp?: number
  [field: string]: unknown
}

/** One event as the collector receives it. */
interface TrackEvent {
  id: string
  request_id: string
  distinct_id: string
  event: string
  project: string
  type: 'track'
  properties: Record<string, unknown>
  lib: { lib: string; lib_detail: string; lib_method: string; lib_version: string }
}

/**
 * The open page. Its view and its leave event are both built from this, so they agree on path,
 * title and referrer.
 */
interface ViewedPage {
  pagePath: string
  pageTitle: string
  ref: string
  startTime: number
  eventType: 'pageView'
}

const customFieldsKey = 'statistics_custom_fields'
const batchSize = 10
const historySize = 50
/**
 * Types that are not listed here, such as button_click, are sent under their own name.
 */
const eventNames: Record<string, string> = {
  pageView: 'page_view',
  pageLeave: 'page_leave',
  customEvent: 'custom_event',
}

/**
 * Drops the leading "0." and fills up short numbers: 0.5 is "0.i" in base 36 and gives
 * "i00000000".
 */
const randomText = () => Math.random().toString(36).slice(2, 11).padEnd(9, '0')
const stamp = () => `${Date.now()}_${randomText()}`

/** Reads a fact of the phone or the session; tracking goes on without it. */
function fact<T>(read: () => T, otherwise: T): T {
  try {
    // Only null and undefined give way to the fallback; 0, '' and false are kept. A promise that
    // rejects later is not caught here.
    return read() ?? otherwise
  } catch {
    return otherwise
  }
}

const topPage = () => fact(() => pageStack().at(-1), undefined)
const topPath = () => {
  const page = topPage()
  return page ? `/${page.route}` : ''
}
const customFields = () => fact(() => storage.get<Record<string, unknown>>(customFieldsKey), undefined) ?? {}
/**
 * Spread after the custom fields, so a custom field of the same name cannot replace these.
 */
const trackFields = () => ({
  app_wgt_version: fact(() => systemInfo().resourceVersion, ''),
  port: 'app',
  env: AppConfig.env || 'prod',
})

export const getPageTitleByRoute = (route: string) => fact(() => pageTitle(route.replace(/^\//, '')), '')

/**
 * Runs when the batch is posted, not when the event happens, so the network and custom fields are
 * those of that moment. `page` is handed in because the top page may have changed since the batch
 * was taken. Among the properties the later spread wins: event data over the tracker's fields,
 * those over custom fields, and those over the facts of the phone.
 */
async function formatEvent(event: QueuedEvent, page: ReturnType<typeof topPage>): Promise<TrackEvent> {
  const phone = fact<Partial<ReturnType<typeof systemInfo>>>(systemInfo, {})
  const screen = fact<Partial<ReturnType<typeof screenInfo>>>(screenInfo, {})
  // An empty path falls back to the top page's route. Both "a" and "/a" are sent as "/a".
  const path = event.pagePath || page?.route
  const network = await networkType().catch(() => 'unknown')
  const [width, height] = [screen.screenWidth ?? 0, screen.screenHeight ?? 0]
  const id = phone.deviceId ?? ''
  return {
    id: `report_${stamp()}`,
    request_id: stamp(),
    distinct_id: id,
    event: eventNames[event.eventType] ?? event.eventType,
    project: statistics.projectName,
    type: 'track',
    properties: {
      source_platform: AppConfig.sourceTrack || AppConfig.sourcePlatform || 'unknown',
      page_title: event.pageTitle ?? '',
      page_id: path ? path.replace(/^\/?/, '/') : 'unknown',
      page_query: JSON.stringify(maskSecrets(page?.query ?? {})),
      referer: event.ref ?? '',
      avail_width: width,
      avail_height: height,
      duration_times: event.duration ?? 0,
      manufacturer: phone.brand || 'unknown',
      model: phone.model || 'unknown',
      os: phone.platform || 'unknown',
      os_version: phone.system || 'unknown',
      screen_height: height,
      screen_width: width,
      wifi: network === 'wifi',
      network_type: network,
      device_id: id,
      screen_orientation: 'portrait',
      ...customFields(),
      ...trackFields(),
      ...maskSecrets(event.eventData),
    },
    lib: {
      lib: phone.platform === 'ios' ? 'IOS' : 'ANDROID',
      lib_detail: '',
      lib_method: 'AUTO',
      lib_version: 'v2.0.7',
    },
  }
}

/**
 * Throws on a lost request as well as on a status other than 200, which is how `sendQueue` learns
 * to stop. `Promise.all` keeps the events in their order.
 */
async function post(events: QueuedEvent[], page: ReturnType<typeof topPage>) {
  const { status } = await send({
    url: statistics.reportUrl,
    method: 'POST',
    header: { 'Content-Type': 'application/json', isReportRequest: '1' },
    data: { events: await Promise.all(events.map(event => formatEvent(event, page))) },
    // Without an answer the queue behind it would only grow.
    timeout: 30_000,
  })
  if (status !== 200) throw new Error(`status ${status}`)
}

let stopWaiting = () => {}
// Looks up `stopWaiting` when the app hides. Passed directly, the empty function of the start
// would be registered for good, and no wait would be cut short.
onAppHide(() => stopWaiting())

/** Most events come with a tap, whose own work goes first. A hidden app may end before it is idle. */
const whenQuietOrHidden = () => Promise.race([whenQuiet(), new Promise<void>(done => (stopWaiting = done))])

/** The first events wait until the app stands. */
let hasBegun = false

/** One loop at a time; a failed batch is lost, and what still waits goes out with the next event. */
async function sendQueue() {
  // No await lies between this check and the next line, so two calls cannot both start a loop.
  // Events that arrive meanwhile are picked up by the running one.
  if (statistics.isReporting) return
  statistics.isReporting = true
  try {
    while (statistics.reportQueue.length > 0) {
      // Taken out before the wait, so events reported during it form the next batch: 25 in a row
      // go as 1, 10, 10 and 4.
      const batch = statistics.reportQueue.splice(0, batchSize)
      // Read before the wait, during which the user may move on to another page.
      const page = topPage()
      // The very first batch waits even if the app is not shown; later ones go out without delay
      // once it is hidden.
      if (!hasBegun || isAppShown()) await whenQuietOrHidden()
      hasBegun = true
      await post(batch, page)
    }
  } catch (error) {
    // A report of it would fail the same way.
    logNote('usage events', error)
  } finally {
    // Also after a failure, or no later event could start the loop again.
    statistics.isReporting = false
  }
}

function makeCommonProps() {
  const phone = fact<Partial<ReturnType<typeof systemInfo>>>(systemInfo, {})
  const screen = fact<Partial<ReturnType<typeof screenInfo>>>(screenInfo, {})
  return {
    version: phone.appVersion || phone.resourceVersion || '',
    platform: {
      platform: phone.platform,
      system: phone.system,
      brand: phone.brand,
      model: phone.model ?? '',
      screenWidth: screen.screenWidth,
      screenHeight: screen.screenHeight,
    },
    sessionId: `session_${stamp()}`,
    deviceId: phone.deviceId ?? '',
    ...customFields(),
    ...trackFields(),
  }
}

/** Made at the first event: a start has better things to do. */
let commonProps: Record<string, unknown> | undefined

/**
 * The methods reach their state through `this`, so they have to be called on the object and not
 * passed around on their own.
 */
export const statistics = {
  reportQueue: [] as QueuedEvent[],
  currentPage: undefined as ViewedPage | undefined,
  pageStartTime: undefined as number | undefined,
  isReporting: false,
  reportUrl: `${AppConfig.track}/dc/api/v1/report`,
  projectName: 'product',
  pageHistory: [] as { pagePath: string; pageTitle: string; timestamp: number }[],
  // Made once and then kept, so the session id stays the same until the app restarts.
  get commonProps() {
    return (commonProps ??= makeCommonProps())
  },

  pageStart(pagePath: string, title = '') {
    // Reports the leave of the open page before it is replaced, so callers may skip `pageEnd` when
    // they move on.
    if (this.currentPage) this.pageEnd()
    const now = Date.now()
    const below = fact(() => pageStack().at(-2)?.route, undefined)
    // The referrer is the page below on the stack. If there is none, or it has the same path, the
    // latest different path in the history counts: going back from /b to /a gives /b.
    const ref =
      below && `/${below}` !== pagePath
        ? `/${below}`
        : (this.pageHistory.findLast(page => page.pagePath !== pagePath)?.pagePath ?? '')
    this.currentPage = { pagePath, pageTitle: title, ref, startTime: now, eventType: 'pageView' }
    this.pageStartTime = now
    this.pageHistory.push({ pagePath, pageTitle: title, timestamp: now })
    if (this.pageHistory.length > historySize) this.pageHistory.shift()
    this.reportEvent({ ...this.commonProps, ...this.currentPage, timestamp: now })
  },

  pageEnd() {
    const { currentPage, pageStartTime } = this
    // A second call finds nothing open, so a page is left only once.
    if (!currentPage || !pageStartTime) return
    const now = Date.now()
    this.currentPage = this.pageStartTime = undefined
    this.reportEvent({
      ...this.commonProps,
      ...currentPage,
      eventType: 'pageLeave',
      duration: Math.floor((now - pageStartTime) / 1000),
      endTime: now,
      timestamp: now,
    })
  },

  trackEvent(event: { eventType: string; [field: string]: unknown }, data: Record<string, unknown> = {}) {
    const pagePath = this.currentPage?.pagePath ?? ''
    // `pagePath` comes after the caller's fields and replaces theirs. With no page open it is '',
    // and `formatEvent` then uses the route of the top page.
    this.reportEvent({ ...this.commonProps, ...event, eventData: data, pagePath, timestamp: Date.now() })
  },

  reportEvent(event: QueuedEvent) {
    this.reportQueue.push(event)
    // Not awaited: `sendQueue` catches its own failures, so the caller neither waits nor sees an
    // error.
    void sendQueue()
  },

  updateCustomFields(fields: Record<string, unknown>) {
    if (!isRecord(fields)) {
      logNote('custom fields are no record')
      return
    }
    // Earlier fields stay unless a new one has the same name.
    const merged = { ...customFields(), ...fields }
    // Never fails: a phone without room must not stop whoever reports.
    storage.setSoon(customFieldsKey, () => merged)
    // The common fields are cached, so storing alone would leave the old values in them until a
    // restart.
    Object.assign(this.commonProps, merged)
  },

  getPagePath(count = 5) {
    return this.pageHistory
      .slice(-count)
      .map(page => page.pagePath)
      .join(' -> ')
  },

  getDebugInfo() {
    return {
      currentPage: this.currentPage,
      pageHistory: this.pageHistory.slice(-10),
      queueLength: this.reportQueue.length,
      sessionId: this.commonProps.sessionId,
    }
  },

  /** A tap that the click tracker saw. */
  trackTap(eventData: Record<string, unknown>) {
    // Takes the path from the page stack rather than `currentPage`, so taps also count on pages
    // that never called `pageStart`.
    this.reportEvent({
      ...this.commonProps,
      eventType: 'button_click',
      eventName: 'click',
      eventData,
      pagePath: topPath(),
      timestamp: Date.now(),
    })
  },
}
