/*
 * Checks which numbers and texts pass as an id; 2 ** 53 is just past the safe integers.
 */
import { expect, it } from 'vitest'
import { normalizePositiveId } from './ids'

it.each([
  [12, '12'],
  [' 12 ', '12'],
  [0, null],
  ['0', null],
  ['-3', null],
  ['012', null],
  [1.5, null],
  [2 ** 53, null],
  [undefined, null],
])('reads %j as the id %j', (value, id) => expect(normalizePositiveId(value)).toBe(id))
