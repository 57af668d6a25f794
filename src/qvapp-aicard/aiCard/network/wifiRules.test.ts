import { expect, it } from 'vitest'
import { indexOfNetwork, networkProblem, parseConfigWifiList } from './wifiRules'

it.each([
  [`a'!@?._-#%^*~,:"><()`, '', ''],
  ['x'.repeat(32), '12345678', ''],
  ['x'.repeat(33), '', '名称'],
  ['Sales Office', '', '名称'],
  ['案场', '', '名称'],
  ['a/b', '', '名称'],
  ['Office', '1234567', '密码'],
  ['Office', 'x'.repeat(65), '密码'],
])('checks "%s" with "%s"', (name, password, field) => {
  expect(networkProblem({ name, password }).slice(0, 2)).toBe(field)
})

it.each([null, '', 'no json', 'null', '{"wifiList":{}}', '{"wifiList":[null]}'])(
  'reads %j as no networks',
  text => {
    expect(parseConfigWifiList(text)).toEqual([])
  },
)

it('tells networks of one name apart by position, and never takes another name', () => {
  const list = ['A', 'B', 'A'].map(name => ({ name, password: '' }))
  const found = [['A', '2'], ['A', '1'], ['B'], ['C', '0']].map(([name, at]) =>
    indexOfNetwork(list, name, at),
  )
  expect(found).toEqual([2, 0, 1, -1])
})
