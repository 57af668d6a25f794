/*
 * Checks which note each of several people gets, comparing the notes in map order and without
 * their ids. An empty list means that nobody needs a note, while two empty strings mean namesakes
 * of whom nothing is known.
 */
import { expect, it } from 'vitest'
import { namesakeNotes } from './namesakes'

const person = (userId: unknown, teamName?: string | null, phone?: string | null) => ({
  ...{ userId, userName: '方小满', teamName, phone },
})

it.each([
  ['their teams', [person(1, '一组'), person(2, '二组', '13800000061')], ['一组', '二组']],
  [
    'their phones in one team',
    [person(1, '一组', '13800000013'), person(2, '一组', '13800000061')],
    ['138 0000 0013', '138 0000 0061'],
  ],
  [
    'the phone of who has no team',
    [person(1, '一组'), person(2, null, '13800000061')],
    ['一组', '138 0000 0061'],
  ],
  ['nothing known', [person(1), person(2)], ['', '']],
  ['one person in two teams', [person(1, '一组'), person('1', '二组')], []],
  ['different names', [person(1, '一组'), { ...person(2, '二组'), userName: '方圆' }], []],
])('tells namesakes apart by %s', (_, people, notes) => {
  // Ids are keyed as strings, so 1 and '1' are one person and yield no note.
  expect([...namesakeNotes(people).values()]).toEqual(notes)
})
