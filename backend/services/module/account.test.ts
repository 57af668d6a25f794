// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import account from './account'

/**
 * The test plays a browser with its own cookie store to show that phones in one browser keep
 * separate sessions.
 */
const { ask } = backendOf(account)

it('keeps the session in a cookie, one for each phone of the browser, until somebody signs out', async () => {
  const browser = new Map<string, string>()
  // The phone is named in the referer's query; an empty name leaves the query out and stands for
  // the default phone.
  async function browse(request: string, phone: string, body?: object) {
    const cookie = [...browser].map(pair => pair.join('=')).join('; ')
    const referer = `http://localhost/${phone && `?phone=${phone}`}`
    const answer = await ask(request, body, { cookie, referer })
    for (const text of answer.headers.getSetCookie()) {
      const [, name, value] = /^([^=]+)=([^;]*)/.exec(text)!
      // A cookie with Max-Age=0 is removed, as a real browser would do.
      if (/Max-Age=0/.test(text)) browser.delete(name)
      else browser.set(name, value)
    }
    return answer
  }
  const account = async (phone: string) =>
    (await browse('GET /auth/v6/check-role', phone)).data?.user.userName

  await browse('POST /auth//v6/third-login', '', { phone: '13800000032' })
  expect([await account(''), await account('b')]).toEqual(['程野', undefined])
  await browse('POST /auth//v6/third-login', 'b', { phone: '13800000036' })
  expect([await account(''), await account('b')]).toEqual(['程野', '安然'])
  // The cookies are saved before signing out and sent again at the end. This proves that the
  // session itself has ended, not merely that the browser lost its cookie.
  const cookie = [...browser].map(pair => pair.join('=')).join('; ')
  await browse('GET /auth/v6/logout', '')
  expect([await account(''), await account('b')]).toEqual([undefined, '安然'])
  expect(await ask('GET /auth/v6/check-role', undefined, { cookie })).toMatchObject({ code: -1001 })
})
