import { expect, it } from 'vitest'
import { parseUserName } from './maskedName'

it.each([
  ['许*', '许', '', false],
  ['欧**娜', '欧', '娜', false],
  ['*', '', '', true],
  [' 许 ', '', '', true],
  ['许诺', '', '', false],
])('splits "%s"', (name, prefix, suffix, isSingleCharName) => {
  expect(parseUserName(name)).toEqual({ prefix, suffix, isSingleCharName })
})
