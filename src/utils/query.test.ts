import { expect, it } from 'vitest'
import { buildQuery, joinArrayParams, maskSecrets, mergeQuery, parseQuery } from './query'

it('reads what it writes, and keeps a value that holds "="', () => {
  const values = { name: '林晓 & 周宁', sum: 'a=b=c', rate: '100%', empty: '' }
  expect(parseQuery(`/page?${buildQuery({ ...values, gone: undefined })}`)).toEqual(values)
  expect(parseQuery('/page?rate=100%&x=a=b&flag')).toEqual({ rate: '100%', x: 'a=b', flag: '' })
  expect(parseQuery('/page')).toEqual({})
})

it('lays values over the query of an address', () => {
  expect(mergeQuery('/a?x=1&y=2#top', { y: 3, z: [1] })).toBe('/a?x=1&y=3&z=%5B1%5D#top')
  expect(mergeQuery('/a', {})).toBe('/a')
  expect(mergeQuery('https://x.cn/?v=2#/a?x=1', { x: 2 })).toBe('https://x.cn/?v=2#/a?x=2')
  expect(joinArrayParams({ ids: [1, 2], page: 0 })).toEqual({ ids: '1,2', page: 0 })
})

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

it.each(['a', '%25', '\\', '"', 'token', '/'])(
  'masks the secret behind a word of 200,000 times %s without freezing',
  piece => expect(maskSecrets(`${piece.repeat(200_000)}?token=abc`)).toMatch(/\?token=\*\*\*$/),
)

it('masks secrets wherever they stand in a record', () => {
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
