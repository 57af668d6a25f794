/*
 * Checks that `startTimeOf` reads fourteen digits between underscores as a time, else gives '_'.
 */
import { expect, it } from 'vitest'
import { startTimeOf } from './fileNames'

it.each([
  ['MG1_20250310090507_1.mp3', '2025-03-10 09:05:07'],
  ['MG1_2025031009050_1.mp3', '_'],
  ['MG1_202503100905071', '_'],
  [null, '_'],
])('reads the start of %s', (name, start) => expect(startTimeOf(name)).toBe(start))
