/*
 * Sets up a back end in a temporary folder and lets a test send it requests directly, without a
 * port. The functions handed back share that one back end, so a session opened by one is known to
 * the other.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createBackend, type ServiceFile } from '../server/server'
import type { Services } from '../server/service'

/** For tests: the back end without a server, with the given services only. */
export function backendOf(...files: (Services | ServiceFile)[]) {
  // Collects what the back end reports, so that a test can look at it afterwards.
  const reports: string[] = []
  const dataFolder = mkdtempSync(join(tmpdir(), 'backend-'))
  // Exit handlers can't wait for asynchronous work, so the folder is removed synchronously.
  process.once('exit', () => rmSync(dataFolder, { recursive: true, force: true }))
  // Bare services get their position as a name, so the first becomes 0.ts.
  const backend = createBackend(
    files.map((file, at) =>
      'name' in file ? (file as ServiceFile) : { name: `${at}.ts`, services: file as Services },
    ),
    { dataFolder, report: text => reports.push(text) },
  )
  async function ask(request: string, body?: unknown, headers: Record<string, string> = {}) {
    // Takes method and path in one string, such as "GET /wc-skill/skills", so the path can't
    // contain a space.
    const [method, path] = request.split(' ')
    const response = await backend.fetch(
      new Request(`http://localhost${path}`, {
        method,
        headers: { ...(body === undefined ? {} : { 'content-type': 'application/json' }), ...headers },
        body: body === undefined ? undefined : JSON.stringify(body),
      }),
    )
    const text = await response.text()
    const answer = text.startsWith('{') || text.startsWith('[') ? JSON.parse(text) : { text }
    // The body's fields are spread last: one called status hides the HTTP status, and an array's
    // items appear under their indexes.
    return { status: response.status, headers: response.headers, ...answer }
  }
  /** The header of a signed-in person of the sample project. */
  const as = (userId: string, estateId = '1101') => ({
    'x-auth-token': backend.sessions.open({ kind: 'app', userId, tenantId: estateId.slice(0, 2), estateId })
      .token,
  })
  return { ...backend, ask, as, reports }
}
