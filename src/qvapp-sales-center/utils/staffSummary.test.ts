/*
 * Pins how the raw status fields and the content of a summary together decide its final status.
 */
import { expect, it } from 'vitest'
import { normalizeStaffSummary } from './staffSummary'

// A finished task without text still counts as processing under EMPTY, but as incomplete when no
// summaryStatus is given.
it.each([
  [{ summaryStatus: 'EMPTY', taskStatus: 'SUCCESS' }, 'PROCESSING', ''],
  [{ summaryStatus: 'EMPTY', taskStatus: 'SUCCESS', content: ' 好 ' }, 'AVAILABLE', ' 好 '],
  [{ summaryStatus: 'generating', taskStatus: 'FAILED', content: '好' }, 'PROCESSING', ''],
  [{ status: 'COMPLETED', content: '  ' }, 'INCOMPLETE', ''],
  [{ status: 'OTHER', hasSummary: true, content: '好' }, 'AVAILABLE', '好'],
  [{ status: 'OTHER', hasSummary: true }, 'INCOMPLETE', ''],
  [{ taskStatus: 'SKIPPED_NO_NEW_JOURNEY' }, 'INSUFFICIENT_SAMPLE', ''],
])('%j is %s', (record, status, content) => {
  expect(normalizeStaffSummary(record)).toMatchObject({ status, content })
})
