/**
 * Opens every page there is, with the query and the session that backend/tour gives it, and fails on an uncaught
 * error, a request that nobody answers, or an empty page. One page alone:
 * npm test -- tests/pages -t qvapp-customer/detail
 */
import type { Response } from 'playwright-core'
import { afterAll, describe, expect, it } from 'vitest'
import type { Account, Tour, Visit } from '../backend/tour'
import { pageUrl } from '../src/platform/pages/query'
import { openPhone, type Phone } from './phone'

const routes = Object.keys(import.meta.glob('/src/**/*.page.vue'))
  .map(path => path.replace(/^\/src\/|\.page\.vue$/g, ''))
  .filter(route => !/^dev\/(host|bench)\//.test(route))
  .sort()
const tours = Object.values(
  import.meta.glob<Tour>('../backend/tour/*.ts', { eager: true, import: 'default' }),
)
/** Several files may open one page. */
const visitsOf = new Map<string, Visit[]>()
for (const [name, visits] of tours.flatMap(tour => Object.entries(tour))) {
  const route = name.replace(/^\//, '')
  visitsOf.set(route, [visitsOf.get(route) ?? [], visits].flat())
}

type Stop = Visit & { as: Account | 'nobody'; url: string }
const stops: Stop[] = routes.flatMap(route =>
  (visitsOf.get(route) ?? [{}]).map(
    visit => ({ as: 'consultant', ...visit, url: pageUrl(`/${route}`, visit.query) }) as Stop,
  ),
)
const whos = [...new Set(stops.map(stop => stop.as))]

/** A phone that notes what goes wrong on it, and the requests that are on their way. */
interface Watched {
  phone: Phone
  as: Stop['as']
  faults: string[]
  /** The requests that this page has made, and those of them that have no answer yet. */
  made: Set<unknown>
  waiting: Set<unknown>
}

async function faultOf(response: Response): Promise<string | undefined> {
  const request = response.request()
  const name = `${request.method()} ${new URL(response.url()).pathname}`
  const type = response.headers()['content-type'] ?? ''
  if (request.resourceType() === 'image' && type.includes('html')) return `no such picture: ${name}`
  if (response.status() < 400) return undefined
  const { msg = '' } = await response.json().catch(() => ({}))
  return /^本地后端|^backend\//.test(msg) ? `${name}: ${msg}` : undefined
}

async function watchPhone(as: Stop['as']): Promise<Watched> {
  const phone = await openPhone({ as: as === 'nobody' ? undefined : as })
  const watched: Watched = { phone, as, faults: phone.errors, made: new Set(), waiting: new Set() }
  const { page } = phone
  page.on('request', request => {
    watched.made.add(request)
    if (request.resourceType() !== 'eventsource') watched.waiting.add(request)
  })
  page.on('requestfailed', request => watched.waiting.delete(request))
  page.on('requestfinished', request => watched.waiting.delete(request))
  page.on('response', async response => {
    const fault = await faultOf(response)
    if (fault && watched.made.has(response.request()) && !watched.faults.includes(fault))
      watched.faults.push(fault)
  })
  return watched
}

const idle: Watched[] = []
const mostIdle = 5

/** A typed address starts a fresh stack in the running app, much faster than a new phone. */
async function visit(as: Stop['as'], url: string): Promise<Watched> {
  const at = idle.findIndex(watched => watched.as === as)
  if (at < 0) {
    const watched = await watchPhone(as)
    await watched.phone.visit(url)
    return watched
  }
  const [watched] = idle.splice(at, 1)
  watched.faults.length = 0
  watched.made.clear()
  const { page } = watched.phone
  await page.evaluate(to => {
    document.querySelector('.page[data-route]:not([aria-hidden])')!.classList.add('visited')
    location.hash = to
  }, url)
  await page.locator('.page[data-route]:not([aria-hidden]):not(.visited)').waitFor()
  return watched
}

async function giveBack(watched: Watched, isQuiet: boolean) {
  if (isQuiet) idle.push(watched)
  else await watched.phone.close()
  while (idle.length > mostIdle) await idle.shift()!.phone.close()
}

afterAll(async () => {
  for (const { phone } of idle) await phone.close()
})

/** What a person sees of the page on top. */
const look = ({ phone }: Watched) =>
  phone.page.evaluate(() => {
    const top = document.querySelector<HTMLElement>('.page[data-route]:not([aria-hidden])')
    const pictures = [...(top?.querySelectorAll('img, svg, canvas, video, iframe') ?? [])]
    const fields = [...(top?.querySelectorAll<HTMLInputElement>('input, textarea') ?? [])]
    return {
      route: top?.dataset.route ?? '',
      text: [document.getElementById('app')!.innerText, ...fields.map(({ value }) => value)].join('\n'),
      isEmpty:
        !top?.innerText.trim() && !pictures.some(picture => picture.getBoundingClientRect().height > 20),
    }
  })

/** Until the page asks for nothing more (some poll, some hold a stream open) and shows what it should. */
async function settle(watched: Watched, shows = '') {
  const began = Date.now()
  for (let quiet = 0; quiet < 3 && Date.now() - began < 3000;) {
    await watched.phone.page.waitForTimeout(50)
    quiet = watched.waiting.size ? 0 : quiet + 1
  }
  for (;;) {
    const seen = await look(watched)
    // Five pages open at a time, which takes a slow machine long.
    if ((!seen.isEmpty && seen.text.includes(shows)) || Date.now() - began > 45_000) return seen
    await watched.phone.page.waitForTimeout(100)
  }
}

describe.each(whos)('as %s', as => {
  const mine = stops.filter(stop => stop.as === as)
  it.concurrent.each(mine.map(stop => [stop.url, stop] as const))('%s', async (url, { shows }) => {
    const watched = await visit(as, url)
    const seen = await settle(watched, shows)
    const faults = [...watched.faults]
    if (seen.isEmpty) faults.push('the page is empty')
    if (shows && !seen.text.includes(shows)) faults.push(`"${shows}" is not to be seen`)
    if (as !== 'nobody' && seen.route.includes('/login/') && !url.includes('/login/'))
      faults.push('it leads to the login')
    // Where a page leads on to another, more may follow. A second try needs a phone that isn't there yet.
    await giveBack(watched, !faults.length && url.startsWith(`/${seen.route}`))
    expect(faults).toEqual([])
  })
})

it('names no page that does not exist', () => {
  expect([...visitsOf.keys()].filter(route => !routes.includes(route))).toEqual([])
})
