/*
 * Checks what counts as a record, how one is read from JSON, and which values turn into empty
 * texts.
 */
import { expect, it } from 'vitest'
import { isRecord, readRecord, splitList, textOf } from './looseFields'

it.each([
  [{}, true],
  [Object.create(null), true],
  [[], false],
  [null, false],
  [new Date(), false],
  [new Map(), false],
])('%o as a record: %s', (value, is) => expect(isRecord(value)).toBe(is))

it('reads a record as such or as JSON, and nothing else', () => {
  expect([{ id: 1 }, '{"id":1}'].map(readRecord)).toEqual([{ id: 1 }, { id: 1 }])
  // "[1]" parses but is a list; the cut-off text makes the parser throw, which also ends as
  // undefined.
  expect(['[1]', '{"id"', '', null, 5].map(readRecord)).toEqual(Array(5).fill(undefined))
})

it('reads what stands for no text as an empty one', () => {
  expect([null, undefined, {}, 0, 'a'].map(textOf)).toEqual(['', '', '', '0', 'a'])
  expect(splitList('a, b,,')).toEqual(['a', 'b'])
  expect(splitList(null)).toEqual([])
})
