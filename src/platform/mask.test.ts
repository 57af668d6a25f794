/*
 * Runs both maskers over addresses, JSON and records and compares the exact result. `maskSecrets`
 * has to hide credentials and leave the rest readable, while `maskPersonal` also removes names,
 * numbers and quoted text. Many rows hold a near miss, such as `areaCode` beside `code`, so a
 * pattern that grows too wide fails here as well as one that misses.
 */
import { expect, it } from 'vitest'
import { maskPersonal, maskSecrets } from './mask'

it.each([
  ['/web?token=abc%26d&id=1', '/web?token=***&id=1'],
  ['/web?linkToken=abc&code=123456&areaCode=86', '/web?linkToken=***&code=***&areaCode=86'],
  [
    '/view?url=https%3A%2F%2Fx.cn%3Ftoken%3Dabc%26id%3D1&id=2',
    '/view?url=https%3A%2F%2Fx.cn%3Ftoken%3D***%26id%3D1&id=2',
  ],
  ['url=x%253Fcode%253D12%2526id%253D1', 'url=x%253Fcode%253D***%2526id%253D1'],
  ['{"token":"abc","id":"1"}', '{"token":"***","id":"1"}'],
])('masks %s', (text, masked) => expect(maskSecrets(text)).toBe(masked))

// A pattern that retries from each position of a long word takes quadratic time, and the test
// would time out. The secret at the very end proves that the whole text was still searched.
it.each(['a', '%25', '\\', '"', 'token', '/'])(
  'masks the secret behind a word of 200,000 times %s without freezing',
  piece => expect(maskSecrets(`${piece.repeat(200_000)}?token=abc`)).toMatch(/\?token=\*\*\*$/),
)

it('masks secrets wherever they stand in a record', () => {
  // Names count only by their ending or as a whole, so `tokenKept` and `signTime` stay.
  // `preSignedUrls` is hidden as one value, whatever it contains.
  const record = {
    password: 'p',
    chat: { accId: 'a', sign: 's', signTime: 1 },
    list: [{ 'X-Auth-Token': 't', url: '/a?token=t' }],
    tokenKept: 1,
    code: 123456,
    preSignedUrls: ['https://x.cn/1?signature=s', { url: 'https://x.cn/2?signature=s' }],
  }
  expect(maskSecrets(record)).toEqual({
    password: '***',
    chat: { accId: 'a', sign: '***', signTime: 1 },
    list: [{ 'X-Auth-Token': '***', url: '/a?token=***' }],
    tokenKept: 1,
    code: '***',
    preSignedUrls: '***',
  })
})

// A row with one element expects its text unchanged. The 12 and 19 digit ids stay because the
// number patterns must match a whole run of digits, not a part of it.
it.each([
  ['customer 420100001201 of 1745829301234567890', 'customer 420100001201 of 1745829301234567890'],
  ["Cannot read properties of undefined (reading 'customerName')"],
  ['/qvapp-customer/detail/index?id=12&tab=2'],
  ['at 1766896385000 status 500'],
  ['13800138000', '***'],
  ['tel:+86 138-0013-8000,0755-26931234', 'tel:***,***'],
  ['11010519900307123X', '***'],
  ['lin@example.com', '***'],
  ['/customer?name=林晓&id=7', '/customer?name=…&id=7'],
  ['/customer?name=%E6%9E%97%E6%99%93&id=7', '/customer?name=…&id=7'],
  [
    `Unexpected token 'J', "Jane said "... is not valid JSON`,
    `Unexpected token 'J', "…"... is not valid JSON`,
  ],
  [
    `Unexpected token '}', "{"name":"Jane","age":}" is not valid JSON`,
    `Unexpected token '}', "…" is not valid JSON`,
  ],
  ['https://files.cn/a.mp3?Expires=1&Signature=abc', 'https://files.cn/a.mp3?…'],
  ['/web?linkToken=abc&id=7', '/web?linkToken=***&id=7'],
  ['5f0c2a9e7d1b4c3fa2e8', '5f0c2a…'],
])('keeps of "%s" what says nothing of a customer', (text, masked = text) =>
  expect(maskPersonal(text)).toBe(masked),
)
