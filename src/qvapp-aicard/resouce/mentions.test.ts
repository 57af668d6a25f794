/*
 * Pins down how mentions are read from a comment, put in front of it and deleted whole, with names
 * that contain each other, need escaping or are shared.
 */
import { expect, it } from 'vitest'
import { asksForColleague, readMentions, withMentions, withoutCutToken } from './mentions'

const wang = { userId: '1', userName: '王芳' }
const longer = { userId: '2', userName: '王芳芳' }
const anna = { userId: '3', userName: 'Anna (A+)' }
const namesake = { userId: '4', userName: '王芳' }

it.each([
  ['@王芳 说得好', [wang], ['1'], '说得好'],
  ['@王芳芳 说得好', [wang, longer], ['2'], '说得好'],
  ['@王芳 @王芳芳 说得好', [wang, longer], ['1', '2'], '说得好'],
  // Run together with the text, or cut down by hand, it is a mention no more.
  ['@王芳说得好', [wang], [], '@王芳说得好'],
  ['@王 说得好', [wang], [], '@王 说得好'],
  ['@anna (a+) 再听 @ANNA (A+)', [anna], ['3'], '再听'],
  ['@王芳\n第二行', [wang], ['1'], '第二行'],
  ['@王芳 ', [wang, namesake], ['1', '4'], ''],
])('%j mentions', (text, picked, toUserIds, rest) =>
  expect(readMentions(text, picked)).toEqual({ toUserIds, text: rest }),
)

it.each([
  ['@', '@王芳 @王芳芳 '],
  ['再听一遍@', '@王芳 @王芳芳 再听一遍'],
  ['再听一遍@\n', '@王芳 @王芳芳 再听一遍'],
  ['再听一遍', '@王芳 @王芳芳 再听一遍'],
])('puts mentions before %j', (text, expected) => expect(withMentions(text, [wang, longer])).toBe(expected))

// Only the loss of the one blank at the end, right behind a known token, removes a mention.
it.each([
  ['@王芳 ', '@王芳', ''],
  ['@王芳芳 @王芳 ', '@王芳芳 @王芳', '@王芳芳 '],
  // Picked earlier, or not behind a mention: a letter is a letter.
  ['@唐澈 ', '@唐澈', '@唐澈'],
  ['@王芳 好 ', '@王芳 好', '@王芳 好'],
  ['@王芳 好', '@王芳 ', '@王芳 '],
])('%j cut to %j leaves %j', (before, now, left) =>
  expect(withoutCutToken(before, now, ['@王芳', '@王芳芳'])).toBe(left),
)

it('asks for a colleague at the end of the text only', () =>
  expect(['@', 'a@', 'a@\n', '@a', 'a@ ', ''].map(asksForColleague)).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
  ]))
