import { expect, it } from 'vitest'
import { hasOnlyNameCharacters, parseUserName } from './maskedName'

it.each([
  ['许*', '许', '', false],
  ['欧**娜', '欧', '娜', false],
  ['*', '', '', true],
  [' 许 ', '', '', true],
  ['许诺', '', '', false],
])('splits "%s"', (name, prefix, suffix, isSingleCharName) => {
  expect(parseUserName(name)).toEqual({ prefix, suffix, isSingleCharName })
})

it.each([
  ['孜古丽·艾力', true],
  ['诺1a', true],
  ['诺!', false],
])('completes a name with "%s": %s', (text, isAccepted) => {
  expect(hasOnlyNameCharacters(text)).toBe(isAccepted)
})
