/*
 * The change list is mounted against a faked answer and its sort label tapped once, after which
 * the two requests must carry `modifyTime` descending and then ascending, so the order comes from
 * the server and not from the loaded rows.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '../testing/answerWith'
import ModifyRecords from './ModifyRecords.vue'

it('has the server sort the changes by time, the latest first until the user turns them round', async () => {
  const data = ['2026-03-01', '2026-03-02'].map(day => ({ modifyTime: `${day} 10:00:00` }))
  const sent = answerWith({ '/trade-modify-record-page': { data, totalRecords: 2 } })
  const list = mount(ModifyRecords, { house: { houseId: '103' } })
  await list.tap('最新在前')
  expect(sent('/trade-modify-record-page').map(({ sqlSorts }) => sqlSorts)).toEqual([
    [{ property: 'modifyTime', direction: 'DESC' }],
    [{ property: 'modifyTime', direction: 'ASC' }],
  ])
})
