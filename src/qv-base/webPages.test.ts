/*
 * Pins down which addresses `withSessionToken` extends and which it returns untouched. The first
 * table holds known pages, the second lookalikes that differ in host, path or scheme.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { BaseUrlOem } from '@/config/baseUrl'
import { clearStorage, setToken } from './utils/store'
import { withSessionToken } from './webPages'

// Without a token every address comes back unchanged, and the second table would pass for the
// wrong reason.
beforeAll(() => setToken('T'))
afterAll(() => clearStorage())

const { origin, host } = location
const summary = `${origin}/web/summary`

// The second row shows that a token already in the query is replaced, not added twice.
it.each([
  [summary, `${summary}?token=T`],
  [`${summary}?id=1&token=x#c`, `${summary}?id=1&token=T#c`],
  // A redirect passes on what stands behind the "#", so the token never stands there.
  [`${summary}#/x?y=1`, `${summary}?token=T#/x?y=1`],
  [BaseUrlOem.docConfidentiality, `${BaseUrlOem.docConfidentiality}?token=T`],
])('the known page %s gets the token', (address, withToken) =>
  expect(withSessionToken(address)).toBe(withToken),
)

it.each([
  `${origin}/shorturl/10`,
  `${origin}/shorturl/10?${summary}`,
  `${origin}/web`,
  `${summary}/`,
  `${summary}/../../shorturl/10`,
  `${summary}/%2e%2e/%2e%2e/shorturl/10`,
  `${summary}\\..\\..\\shorturl\\10`,
  `${origin}/shorturl/..%2Fweb%2Fsummary`,
  `http://user@${host}/web/summary`,
  `https://other.net/web/summary`,
  `https://other.net/#${summary}`,
  `https://other.net\\@${host}/web/summary`,
  '/web/summary',
  'javascript:alert(1)',
])('%s gets no token unless the servers configured it', address => {
  expect(withSessionToken(address)).toBe(address)
  // Configuration skips the comparison with the known pages, so even these addresses get the
  // token.
  expect(withSessionToken(address, true)).toContain('token=T')
})
