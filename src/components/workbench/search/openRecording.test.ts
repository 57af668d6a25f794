/*
 * Feeds `openRecording` one hit per row and compares the query of the address it opens. The pages
 * are stood in for, so the address is caught in `opened` instead of being shown.
 */
import { expect, it, onTestFinished } from 'vitest'
import type { NoteHit } from '@/api/searchApi'
import { standIn } from '@/platform/phone'
import { lunexDetailPath, openRecording } from './openRecording'

const customerName = '林晓'

// A row without a path passes `undefined`, so the default of `detailPath` applies. The clinic row
// names the path itself: type 5 is no visit, so it still takes the voice route.
it.each<[string, NoteHit, object, path?: string]>([
  ['a call', { audioType: 5, customerName }, { sourceType: '5', hasCustomer: '1' }],
  ['a call to a clinic', { audioType: 5 }, { sourceType: '5' }, lunexDetailPath],
  ['a review', { audioType: '2', customerName }, { sourceType: '2', hasCustomer: '1' }],
  ['a visit', { customerName, visitId: '8' }, { sourceType: '1', visitId: '8' }],
  [
    'an unknown kind',
    { audioType: null, visitCustomerList: [{ name: customerName }] },
    { sourceType: '1', hasCustomer: '1' },
  ],
  ['a visit that is not bound yet', { visitCustomerList: [] }, { sourceType: '1' }],
])('opens the recording of %s as what it is', async (_, hit, query, path) => {
  let opened = ''
  onTestFinished(standIn('pages', { openPage: async (url: string) => ({ ok: Boolean((opened = url)) }) }))
  await openRecording({ id: '7', ...hit }, {}, path)
  // The opened address is a bare path, which `URL` can parse only with a base; the base has no
  // part in the comparison.
  expect(Object.fromEntries(new URL(opened, 'https://a.cn').searchParams)).toEqual({
    id: '7',
    sourceTypeId: '7',
    ...query,
  })
})
