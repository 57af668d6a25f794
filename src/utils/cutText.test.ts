import { expect, it } from 'vitest'
import { cutText, shorten } from './cutText'

it.each([
  ['王芳芳', 5, '王芳芳'],
  ['欧阳清歌', 2, '欧阳'],
  ['小鹿😊妈妈', 3, '小鹿'],
  ['小鹿😊妈妈', 4, '小鹿😊'],
  ['小鹿👩‍👧妈妈', 5, '小鹿'],
  ['👩‍👧妈妈', 3, '👩‍👧'],
])('cuts %s at %i without halving an emoji', (text, length, kept) => {
  expect(cutText(text, length)).toBe(kept)
})

it('adds dots only where something is missing', () => {
  expect(['欧阳清歌', '王芳', '小鹿😊妈妈', '👩‍👧', null].map(name => shorten(name, 3))).toEqual([
    '欧阳清...',
    '王芳',
    '小鹿...',
    '👩‍👧',
    '',
  ])
  expect(shorten('欧阳清歌', 3, 2, '…')).toBe('欧阳…')
})
