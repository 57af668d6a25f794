/*
 * Checks what the project drawer does when a switch fails. The result depends on whether the
 * server may have moved to the other project and on which pages are open; where the two sides may
 * differ, the app must relaunch at the entry page.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { getAuthConfig, saveAuthConfig, type SessionUser } from '../utils/storage'
import { subAppRoutes } from '../utils/routes'
import { useEstateSwitch } from './useEstateSwitch'

const { consultantHome: home, entry, estateChoice, sendCode } = subAppRoutes
const lost = new Error('lost')
const userIn = (currentEstateId: string) => ({
  data: { user: { currentRoleId: 'r', currentEstateId } as SessionUser },
})

// A row holds the answer to the switch, the answer to the session check, the open pages from the
// bottom up, and the expected relaunches. With the switch lost, a server still in project 1
// changes nothing, while project 2 or no answer leads to the entry page.
it.each([
  ['was refused', { code: '403' }, lost, [home], []],
  ['never arrived', lost, userIn('1'), [home], []],
  ['was carried out without an answer', lost, userIn('2'), [home], [entry]],
  ['may have been carried out', lost, lost, [home], [entry]],
  ['was chosen above a page of the project', lost, lost, [home, estateChoice], [entry]],
  ['was made on a page that the entry page has opened', lost, lost, [entry, home], [entry]],
  ['was part of the sign-in', lost, lost, [sendCode, estateChoice], []],
  ['ends after the user has gone back to the app', lost, lost, ['/qvapp-customer/detail/index'], []],
])('goes on in a project only while the server does, when a switch %s', async (...row) => {
  const [, answer, session, open, pages] = row
  const relaunch = vi.fn(async (_url: string) => ({ ok: true }))
  const backend = useBackend({
    'POST /auth/v6/role-project': answer,
    'GET /auth/v6/check-role': session,
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('pages', { relaunch }))
  stack.push(...open.map(url => makePage(url)))
  // The stack is shared, so it is emptied for the next row.
  onTestFinished(() => void stack.splice(0))
  saveAuthConfig({ user: userIn('1').data.user })
  const { result: drawer } = mountSetup(useEstateSwitch)
  await drawer.chooseEstate({ estateId: '2', estateName: '云栖' })
  // The stored project stays '1' in every row, even where the server has gone to '2', because no
  // switch was confirmed.
  expect(getAuthConfig().user?.currentEstateId).toBe('1')
  // The query is cut off, so only the page itself is compared.
  expect(relaunch.mock.calls.map(([url]) => url.split('?')[0])).toEqual(pages)
})
