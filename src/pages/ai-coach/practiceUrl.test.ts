/*
 * Checks trimming, separators, skipped values and the fallback.
 */
import { expect, it } from 'vitest'
import { buildPracticeUrl } from './practiceUrl'

it.each([
  [' https://a/c#x', { empty: '', none: null }, 'https://a/c'],
  ['https://a/c?v=1', { count: 0 }, 'https://a/c?v=1&count=0'],
  ['https://a/c', { ' key ': ' 好 &' }, 'https://a/c?key=%E5%A5%BD%20%26'],
  ['https://a/c', { broken: '\ud800' }, 'https://a/c'],
])('builds %s with %j', (base, query, address) => expect(buildPracticeUrl(base, query)).toBe(address))
