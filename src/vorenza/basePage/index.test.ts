import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { h } from 'vue'
import PageLayout from '@/components/page/PageLayout.vue'
import { loadRoutes } from '@/platform/pages'
import { hidePage, showPage } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { setLoginInfoSync } from '@/qv-base/utils/store'
import Entry from './index.page.vue'

const phone = '13800000001'
const goBack = vi.fn(async () => ({ ok: true }))
/**
 * Resolves to true when the user agrees to leave the form.
 */
const ask = vi.fn<() => Promise<boolean>>()
let hasSignedIn: () => boolean

beforeEach(async () => {
  await loadRoutes()
  setLoginInfoSync({ userinfo: { phone } } as never)
  // The double slash is part of the path that `authApi.thirdLogin` sends, so the key must keep it.
  const login = 'POST /auth//v6/third-login'
  // An empty tenant list ends the sign-in as denied right after the login, so no further request
  // needs an answer.
  const backend = useBackend({ [login]: { data: [] } })
  const putBack = [backend.end, standIn('dialogs', { ask }), standIn('pages', { goBack })]
  onTestFinished(() => putBack.forEach(put => put()))
  hasSignedIn = () => backend.paths().includes(login)
  goBack.mockClear()
  // `ask` gets its answers from each test and is reset in full, while `goBack` loses only its
  // recorded calls and goes on answering ok.
  ask.mockReset()
})

function openOverForm() {
  mount({ render: () => h(PageLayout, { draft: true }) })
  // With `sourceType=message` the entry skips the project lookup, which makes the login its first
  // request.
  const query = `sourceType=message&tenantId=51&estateId=1&phone=${phone}&redirect=%2Fx`
  return mount(Entry, {}, `/vorenza/basePage/index?${query}`).page
}

it.each([
  ['returns to it when the user keeps it', false, true],
  ['signs in when the user gives it up', true, false],
])('opened over a half-filled form, %s', async (_, mayLeave, isBack) => {
  ask.mockResolvedValue(mayLeave)
  openOverForm()
  await vi.waitFor(() => expect(goBack.mock.calls.length > 0 || hasSignedIn()).toBe(true))
  // Keeping the form must give [1, false], giving it up [0, true]; so neither both signs nor a
  // second step back can pass.
  expect([goBack.mock.calls.length, hasSignedIn()]).toEqual([Number(isBack), !isBack])
})

it('closes no page that has opened above it meanwhile, and asks again when it is back', async () => {
  let answer!: (mayLeave: boolean) => void
  ask.mockReturnValueOnce(new Promise(resolve => (answer = resolve))).mockResolvedValue(true)
  const page = openOverForm()
  await vi.waitFor(() => expect(ask).toHaveBeenCalled())
  hidePage(page)
  answer(false)
  // Each round shows the page, which lets it ask again, and hides it once more until the second
  // answer, true, has led to a login.
  await vi.waitFor(() => {
    showPage(page)
    hidePage(page)
    expect(hasSignedIn()).toBe(true)
  })
  // The first answer, false, came while the page was hidden; a step back at that moment would have
  // closed the page above.
  expect(goBack).not.toHaveBeenCalled()
})
