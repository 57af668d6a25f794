import { createHash, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { keep } from './kept'

export interface Session {
  /** Empty for the guest of an open path. */
  token: string
  /** The app's session, or the cookie session of the second module. */
  kind: 'app' | 'module'
  userId: string
  tenantId: string
  estateId: string
  /** Role and tenant chosen in the second module. */
  rid?: string
}

const month = 30 * 24 * 3600 * 1000

/** Windows of a browser share their cookies, so a second phone (`?phone=b` in the address) has one of its own. */
const cookieName = ({ headers }: Request) => {
  const phone = /[?&]phone=([\w-]+)/.exec(headers.get('referer') ?? '')?.[1]
  return phone ? `token.${phone}` : 'token'
}

/** The second module's session. */
export function tokenInCookies(request: Request) {
  const start = `${cookieName(request)}=`
  const cookies = (request.headers.get('cookie') ?? '').split(/; */)
  return cookies.find(cookie => cookie.startsWith(start))?.slice(start.length)
}

/** The header that sets the cookie, or removes it when there is no token. */
export const setCookie = (request: Request, token = '') => ({
  'Set-Cookie': `${cookieName(request)}=${token}; Path=/; Max-Age=${token ? month / 1000 : 0}; HttpOnly; SameSite=Lax`,
})

const loaded = keep('sessions', () => new Map<string, Session | null>())

/** Creates the folder, or removes what nobody has written for a month. */
export function openFolder(folder: string) {
  mkdirSync(folder, { recursive: true })
  for (const name of readdirSync(folder)) {
    const path = join(folder, name)
    if (Date.now() - (statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0) > month)
      rmSync(path, { force: true })
  }
}

/** One file a session, so that a restart signs nobody out and several servers share the folder. */
export class Sessions {
  private folder: string

  constructor(dataFolder: string) {
    this.folder = join(dataFolder, 'sessions')
    openFolder(this.folder)
  }

  private path(token: string) {
    return join(this.folder, createHash('sha256').update(token).digest('hex').slice(0, 32))
  }

  open(session: Omit<Session, 'token'>): Session {
    const opened = { ...session, token: randomBytes(24).toString('base64url') }
    loaded.set(opened.token, opened)
    this.save(opened)
    return opened
  }

  save({ token, ...session }: Session) {
    writeFileSync(this.path(token), JSON.stringify(session))
  }

  find(token: string | null | undefined): Session | null {
    if (!token) return null
    const known = loaded.get(token)
    if (known !== undefined) return known
    try {
      const found = { ...JSON.parse(readFileSync(this.path(token), 'utf8')), token }
      loaded.set(token, found)
      return found
    } catch {
      return null
    }
  }

  end(token: string) {
    loaded.set(token, null)
    rmSync(this.path(token), { force: true })
  }
}
