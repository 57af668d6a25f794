/*
 * Checks when a guide is due, and what is stored after showing it, for one flag and for a flag a
 * project.
 */
import { expect, it } from 'vitest'
import { isGuideDue, shownFlag } from './flag'

const now = new Date('2026-03-05T10:00:00').getTime()
const day = 86_400_000
/**
 * What a guide shown at `now` stores with a validity of one day.
 */
const later = { validityTime: '2026-03-06 10:00:00' }

// A bare `false` doesn't count for a project: it isn't a record, so no flag is found and the guide
// is due.
it.each([
  ['never shown', undefined, { validityTime: 0 }, true],
  ['shown', false, { validityTime: 0 }, false],
  ['never shown, with a time', undefined, { validityTime: day }, true],
  ['shown a moment ago', later, { validityTime: day }, false],
  ['shown long ago', { validityTime: '2026-03-05 09:59:59' }, { validityTime: day }, true],
  ['shown in another project', { A: false }, { validityTime: 0, projectId: 'B' }, true],
  ['shown in this project', { A: false }, { validityTime: 0, projectId: 'A' }, false],
  ['shown before projects had their own flag', false, { validityTime: 0, projectId: 'A' }, true],
])('a guide %s is due: %#', (_, stored, scope, due) => {
  expect(isGuideDue(stored, { ...scope, now })).toBe(due)
})

it('stores each project’s flag beside the others', () => {
  expect(shownFlag(undefined, { validityTime: 0, now })).toBe(false)
  expect(shownFlag(false, { validityTime: day, now })).toEqual(later)
  // The old time without a project is dropped, while the flag of A survives when B is added.
  const first = shownFlag(later, { validityTime: 0, projectId: 'A', now })
  expect(first).toEqual({ A: false })
  expect(shownFlag(first, { validityTime: day, projectId: 'B', now })).toEqual({ A: false, B: later })
})
