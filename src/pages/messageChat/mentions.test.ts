/*
 * Checks that a nick which begins with a shorter one doesn't notify the shorter one's owner, and
 * that namesakes are notified together.
 */
import { expect, it } from 'vitest'
import { mentionsIn } from './mentions'

const picked = { a: { nick: '王芳' }, b: { nick: '王芳芳' }, c: { nick: '王芳芳' } }

it.each([
  ['@王芳 看一下', ['a']],
  ['@王芳芳 看一下', ['b', 'c']],
  ['@王芳芳 和@王芳看一下', ['b', 'c', 'a']],
  ['看一下', []],
])('notifies only those whom "%s" names', (text, accounts) => {
  expect(Object.keys(mentionsIn(text, picked))).toEqual(accounts)
})
