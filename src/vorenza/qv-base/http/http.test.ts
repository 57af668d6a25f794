import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { dataOf } from '@/qv-base/http/dataOf'
import { isUnanswered } from '@/qv-base/http/failure'
import { carryOut } from '@/composables/useReread'
import { saveWithoutForm } from '@/composables/useSave'
import { savesEnded } from '@/qv-base/sessionWork'
import { useBackend } from '@/qv-base/testing/backend'
import { createSafeRequest, vrzEndpoint, vrzRequest } from '@/vorenza/qv-base/http/request'
import { uploadSubAppFile } from '@/vorenza/qv-base/http/upload'
import { endBrowserSession } from './browserSession'

let backend: ReturnType<typeof useBackend>
beforeEach(() => {
  storage.clear()
  backend = useBackend()
})
afterEach(() => backend.end())

it('keeps the cookies of a login only, and sends them on', async () => {
  const sent: string[] = []
  const restore = standIn('http', {
    async send({ url, header }: { url: string; header: Record<string, string> }) {
      sent.push(header.Cookie)
      return { data: { code: 0 }, cookies: url.includes('login') ? ['a=1; Path=/', 'b=2'] : ['c=3'] }
    },
  })
  // The calls run one after the other, because the later ones must find the cookies that the login
  // left.
  for (const path of ['/auth//v6/third-login', '/other', '/other']) await vrzRequest(path, 'post')
  restore()
  // Only the name and value of each login cookie are sent on, without `Path`. The `c=3` set by
  // `/other` is never kept.
  expect(sent).toEqual(['', 'a=1;b=2', 'a=1;b=2'])
})

it('leaves the cookies to a browser, from the login to the end of the session', async () => {
  const sent: [path: string, withCookies: boolean][] = []
  // The answer lists no cookies, as in a browser, so only the `withCookies` flag shows whether the
  // session goes along.
  const answer = async ({ url, withCookies }: { url: string; withCookies: boolean }) => {
    sent.push([new URL(url).pathname, withCookies])
    return { data: { code: 0 }, cookies: [] }
  }
  const restore = standIn('http', { send: answer, upload: answer })
  const ask = () => Promise.all([vrzRequest('/list'), uploadSubAppFile('/picture', '_temp/a.png')])
  await ask()
  await vrzRequest('/auth/v6/login', 'post')
  await ask()
  // Another account goes on even if the server couldn't be told that this one has left.
  storage.clear()
  // With the storage cleared, requests go without cookies again, although the note that a browser
  // session exists is still there for the logout.
  await ask()
  await endBrowserSession()
  // The first call cleared that note once it was answered, so this one sends nothing and the list
  // ends with a single logout.
  await endBrowserSession()
  restore()
  expect(sent).toEqual([
    ['/list', false],
    ['/picture', false],
    ['/auth/v6/login', true],
    ['/list', true],
    ['/picture', true],
    ['/list', false],
    ['/picture', false],
    ['/auth/v6/logout', true],
  ])
})

it('relaunches once when several requests find the session lost', async () => {
  const relaunch = vi.fn(async () => ({ ok: true }))
  const restore = standIn('pages', { relaunch })
  backend.answers['GET /list'] = { code: -1001, msg: '登录已失效' }
  // `allSettled` waits for all three even if they reject, so the count of relaunches is final when
  // it is checked.
  await Promise.allSettled([vrzRequest('/list'), vrzRequest('/list'), vrzRequest('/list')])
  restore()
  expect(relaunch.mock.calls).toEqual([['/vorenza/basePage/index?sourceType=expired']])
})

it.each([
  [{ code: 0, data: [1] }, [true, [1]], []],
  [{ code: 0, data: [{ id: 1 }, null] }, [true, [{ id: 1 }]], []],
  [{ code: '500', msg: '没有权限' }, [false, '没有权限'], ['没有权限']],
  [{ code: '500' }, [false, ''], ['网络开小差～']],
  [{ code: '403', msg: 'Access is denied' }, [false, ''], ['操作失败']],
])('reads %j', async (answer, result, toasts) => {
  backend.answers['POST /save'] = answer
  const save = createSafeRequest(() => vrzRequest('/save', 'POST', { cleared: '', absent: null }, false))
  expect(await save()).toEqual(result)
  expect(backend.toasts).toEqual(toasts)
  // An empty string is sent, as it may clear a field, while a null is left out.
  expect(backend.requests[0].data).toEqual({ cleared: '' })
})

it('takes no body without a code for data', async () => {
  backend.answers['POST /details'] = { status: 500, code: undefined }
  // With `isReject` off the failed answer is returned instead of thrown, so it is `dataOf` that
  // has to refuse it.
  const details = await vrzEndpoint('POST', '/details', { isReject: false })()
  expect(() => dataOf(details)).toThrow()
})

// Without `keepsGaps` the null entry would be dropped, as in the second case of the table above,
// and 3 would move to the wrong index.
it('keeps the gaps of a list that belongs to another entry by entry', async () => {
  backend.answers['POST /views'] = { code: 0, data: [{ id: 1 }, null, { id: 3 }] }
  const { data } = await vrzEndpoint('POST', '/views', { keepsGaps: true })()
  expect(data).toEqual([{ id: 1 }, null, { id: 3 }])
})

it.each([
  ['one request', 1],
  ['the second of two', 2],
])('holds a change of project no longer than the line hangs for %s of a save', async (_, hanging) => {
  vi.useFakeTimers()
  // Registered right away, so real timers come back even when an expectation fails.
  onTestFinished(() => void vi.useRealTimers())
  for (const step of [1, 2])
    backend.answers[`POST /step${step}`] = () => (step === hanging ? new Promise(() => {}) : {})
  // The catch turns the failure into a value before the clock moves, so the rejection is handled
  // when it comes and can be examined below.
  const save = saveWithoutForm(async () => {
    await vrzRequest('/step1', 'POST')
    await vrzRequest('/step2', 'POST')
  }).catch((failure: unknown) => failure)
  const change = savesEnded()
  await vi.advanceTimersByTimeAsync(120_000)
  await change
  expect(isUnanswered(await save)).toBe(true)
  // When the first step hangs, the second is never sent: one request for 1, two for 2.
  expect(backend.requests).toHaveLength(hanging)
})

it('closes a confirmed question when the line hangs', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  backend.answers['POST /remove'] = () => new Promise(() => {})
  // Not awaited yet: under fake timers the promise could not settle until the clock is moved on.
  const outcome = carryOut(() => vrzRequest('/remove', 'POST'))
  await vi.advanceTimersByTimeAsync(120_000)
  expect(await outcome).toBe('unsure')
})
