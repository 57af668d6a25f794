/*
 * Pins the query helpers on plain addresses, hash routes, empty values and malformed percent
 * signs, comparing exact results without any mocks.
 */
import { expect, it } from 'vitest'
import { buildQuery, joinArrayParams, mergeQuery, parseQuery } from './query'

it('reads what it writes, and keeps a value that holds "="', () => {
  const values = { name: '林晓 & 周宁', sum: 'a=b=c', rate: '100%', empty: '' }
  expect(parseQuery(`/page?${buildQuery({ ...values, gone: undefined })}`)).toEqual(values)
  // A lone "%" is no valid escape and has to come through as it stands.
  expect(parseQuery('/page?rate=100%&x=a=b&flag')).toEqual({ rate: '100%', x: 'a=b', flag: '' })
  expect(parseQuery('/page')).toEqual({})
})

it('lays values over the query of an address', () => {
  expect(mergeQuery('/a?x=1&y=2#top', { y: 3, z: [1] })).toBe('/a?x=1&y=3&z=%5B1%5D#top')
  expect(mergeQuery('/a', {})).toBe('/a')
  // The route's own x changes from 1 to 2, while v=2 before the "#" stays.
  expect(mergeQuery('https://x.cn/?v=2#/a?x=1', { x: 2 })).toBe('https://x.cn/?v=2#/a?x=2')
  expect(joinArrayParams({ ids: [1, 2], page: 0 })).toEqual({ ids: '1,2', page: 0 })
})
