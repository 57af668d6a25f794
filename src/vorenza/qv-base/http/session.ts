/** The module's cookie session, and what happens when the server says it is gone. */
import { pageStack, relaunch } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { beginSession } from '@/qv-base/sessionWork'
import { switchByAppNameTag } from '../utils/gutils'
import { subAppRoutes } from '../utils/routes'
import { subAppStorageKeys } from '../utils/storage'
import { noteBrowserSession } from './browserSession'

/** Compared as text; the server really spells the third one with two slashes. */
const loginPaths = ['/auth/v6/login', '/auth/v6/code-login', '/auth//v6/third-login']

const storedCookies = () => storage.get<string[]>(subAppStorageKeys.cookies)

let generation = 0

export const subAppSession = {
  /** Changes with every login and every loss, so that a late response can tell it is about an older session. */
  generation: () => generation,
  /** A login has been kept. The list is empty in a browser, which keeps the cookies itself. */
  isOpen: () => Array.isArray(storedCookies()),
  cookieHeader: () => (storedCookies() ?? []).join(';'),
  /** Without a login of its own the module sends no cookies: the browser may still hold those of another account. */
  usesCookies: (path: string) => subAppSession.isOpen() || subAppSession.isLogin(path),
  isLogin: (path: string) => loginPaths.includes(path),
  /** Keeps the cookies of a successful login; those of other responses are ignored. */
  capture(path: string, cookies: string[]) {
    if (!subAppSession.isLogin(path)) return
    generation++
    beginSession()
    storage.set(
      subAppStorageKeys.cookies,
      cookies.map(cookie => cookie.split(';')[0]),
    )
    if (!cookies.length) noteBrowserSession()
  },
}

function relaunchOnce(url: string) {
  if (pageStack().at(-1)?.url !== url) void relaunch(url)
}

/** Requests that fail together lead to one relaunch. `sentIn` is the generation in which the request went out. */
export function expireSubAppSession(sentIn = generation): void {
  if (sentIn !== generation) return
  generation++
  switchByAppNameTag(
    () => {
      storage.clear()
      relaunchOnce(subAppRoutes.login)
    },
    () => relaunchOnce(subAppRoutes.expired),
  )
}
