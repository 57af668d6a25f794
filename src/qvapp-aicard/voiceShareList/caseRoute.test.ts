/*
 * Builds the address of a shared case and parses it back, with `shareConfig` given as JSON text,
 * an object, broken JSON and the text "null".
 */
import { expect, it } from 'vitest'
import { parseQuery } from '@/utils/query'
import { getDetailUrl } from './caseRoute'

it.each([
  ['{"shareSummaryId":" 12,13 "}', '12,13'],
  [{ shareSummaryId: 7 }, '7'],
  ['{oops', undefined],
  ['null', undefined],
])('passes the summaries of %j', (shareConfig, ids) => {
  const query = parseQuery(getDetailUrl({ caseShareRecordId: '1', audioId: '2', hasAll: false, shareConfig }))
  // `toEqual` ignores undefined properties, so the last two rows pass when the parameter is
  // absent.
  expect(query).toEqual({
    id: '1',
    sourceType: '3',
    sourceTypeId: '1',
    audioId: '2',
    hasAll: 'false',
    shareSummaryId: ids,
  })
})
