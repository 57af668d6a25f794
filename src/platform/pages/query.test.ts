import { expect, it } from 'vitest'
import { pageUrl, queryJson, queryText, queryTexts, splitUrl } from './query'

it('brings every text through a URL unchanged', () => {
  const values = {
    text: '100% & a=b #1 + "中文"?/',
    empty: '',
    'a b&': '键',
    list: [1, { a: '&' }],
    gone: null,
    none: undefined,
  }
  const { route, query } = splitUrl(pageUrl('/a/b', values))
  expect(route).toBe('a/b')
  expect(queryTexts(query)).toEqual({
    text: values.text,
    empty: '',
    'a b&': '键',
    list: JSON.stringify(values.list),
  })
  expect(queryText(query, 'a b&')).toBe('键')
  expect(queryJson(query, 'list')).toEqual(values.list)
  expect(pageUrl('/a/b', queryTexts(query))).toBe(pageUrl('/a/b', values))
})

it('reads what others wrote: unencoded, cut short, several "?" and "="', () => {
  const { query } = splitUrl(
    '/a?time=2025-01-01 00:00:00&half=100%&base=YWI==&url=https://x.cn/?a=1&flag&&constructor=1',
  )
  expect(
    ['time', 'half', 'base', 'url', 'flag', 'constructor', 'toString'].map(key => queryText(query, key)),
  ).toEqual(['2025-01-01 00:00:00', '100%', 'YWI==', 'https://x.cn/?a=1', '', '1', ''])
  expect(queryJson(query, 'half')).toBeUndefined()
  expect(queryJson(splitUrl('a?x={"n":"%25"}').query, 'x')).toEqual({ n: '%25' })
  const twice = encodeURIComponent(encodeURIComponent('{"name":"100%"}'))
  expect(queryJson(splitUrl(`a?x=${twice}`).query, 'x')).toEqual({ name: '100%' })
  expect(pageUrl('/a?x=1', { y: 2 })).toBe('/a?x=1&y=2')
})

it('cuts the slashes around a route without freezing on 200,000 of them', () => {
  const many = '/'.repeat(200_000)
  expect(splitUrl(`//a/b${many}?c=1`)).toEqual({ route: 'a/b', query: { c: '1' } })
  expect(splitUrl(`/a${many}b`).route).toBe(`a${many}b`)
  expect(splitUrl(many).route).toBe('')
})
