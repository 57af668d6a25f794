/*
 * Runs the house detail composable against stubbed server answers, with the emphasis on what
 * happens when answers overlap, fail or come late. Some stubs return a promise whose resolver the
 * test keeps, so that the test decides when a response arrives. The others read from a `stored`
 * object that plays the server's record. The expectations look at the shown record, at the
 * requests that were sent and at the calls of `onStatusChange`.
 */
import { expect, it, vi } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '../testing/answerWith'
import type { HouseRecord } from './houseRecords'
import { useHouseDetail } from './useHouseDetail'

it('locks the house whose lock was asked for, though a related one has loaded meanwhile', async () => {
  let arrive = () => {}
  const house = (houseId: string) => ({ houseId, saleStatus: 2 })
  const sent = answerWith({
    '/house-info/103': house('103'),
    '/house-info/104': () => new Promise(done => (arrive = () => done(house('104')))),
  })
  const { result: detail } = mountSetup(() => useHouseDetail({ estateId: '5' }))
  await detail.open(house('103'))
  const related = detail.handleRelateHouseTap(house('104'))
  // The editor is opened with the record on show, which is still 103 because the answer for 104 is
  // held back. Saving must use that record and not the one shown by then.
  detail.handleLock({ saleStatus: 2 })
  arrive()
  await related
  expect(detail.houseBasicInfo?.houseId).toBe('104')
  await detail.lock.save('客户意向强')
  expect([sent('/103/lock'), sent('/104/lock')]).toMatchObject([[{ lockReason: '客户意向强' }], []])
})

it('shows that a house is locked although the answer was lost', async () => {
  // Plays the server's record. It is answered as a copy, so a later change to it reaches the page
  // through a reload alone.
  const stored = { houseId: '103', saleStatus: 2, lockReason: '' }
  answerWith({
    '/house-info/103': () => ({ ...stored }),
    '/103/lock': ({ lockReason }: HouseRecord) => {
      // The lock takes effect before the failure is returned, as when a response gets lost on its
      // way back.
      Object.assign(stored, { saleStatus: 4, lockReason })
      return failsWith('-88')()
    },
  })
  const { result: detail } = mountSetup(() => useHouseDetail({ estateId: '5' }))
  await detail.open({ houseId: '103' })
  detail.handleLock({ saleStatus: 2 })
  // A failure without an answer does not make `changeLock` reload, so the shown status is still 2
  // at this point and the save counts as failed. The record catches up later, hence the poll
  // below.
  expect(await detail.lock.save('客户意向强')).toBe(false)
  await expect.poll(() => detail.houseBasicInfo).toEqual(stored)
})

it('shows the new state of a house that was applied for before it could be locked', async () => {
  const stored = { houseId: '103', saleStatus: 2 }
  answerWith({ '/house-info/103': () => ({ ...stored }), '/103/lock': failsWith('400', '房源状态已变化') })
  const onStatusChange = vi.fn()
  const { result: detail } = mountSetup(() => useHouseDetail({ estateId: '5', onStatusChange }))
  await detail.open(stored)
  detail.handleLock(stored)
  // The house changes on the server after the editor was opened with status 2. The refusal is an
  // answer, so `changeLock` reloads, finds 3 instead of 2 and returns true, which closes the
  // editor.
  stored.saleStatus = 3
  await detail.lock.save('客户意向强')
  expect([detail.houseBasicInfo?.saleStatus, detail.lock.visible]).toEqual([3, false])
  expect(onStatusChange.mock.calls).toEqual([['103', 3]])
})

it.each([
  ['sold since the list was loaded', 8, [['103', 8]]],
  ['unchanged', 2, []],
])('tells the list about a house that is %s', async (_, saleStatus, told) => {
  const onStatusChange = vi.fn()
  const sent = answerWith({ '/house-info/103': { houseId: '103', saleStatus } })
  const { result: detail } = mountSetup(() => useHouseDetail({ estateId: '5', onStatusChange }))
  await detail.open({ houseId: '103', saleStatus: 2 })
  expect(onStatusChange.mock.calls).toEqual(told)
  // The deal is asked for with the loaded status, not with the one the list knew: 8 in the first
  // case, although `open` was given 2.
  expect(sent(`/house-trade/103/${saleStatus}`)).toHaveLength(1)
})

it('unlocks a second house while the first one is on its way, and shows the first one’s new state', async () => {
  const releases: (() => void)[] = []
  const house = (houseId: string) => ({ houseId, saleStatus: 4 })
  const unlock = () => new Promise<void>(done => releases.push(done))
  answerWith({
    '/house-info/103': () => house('103'),
    '/house-info/104': () => house('104'),
    '/103/cancel/lock': unlock,
    '/104/cancel/lock': unlock,
  })
  const { result: detail } = mountSetup(() => useHouseDetail({ estateId: '5' }))
  for (const id of ['103', '104']) {
    await detail.open({ houseId: id })
    detail.handleLock({ saleStatus: 4 })
    detail.houseDetailClose()
  }
  // Two pending requests prove that the unlock of 103 does not block the one of 104.
  expect(releases).toHaveLength(2)
  await detail.open({ houseId: '103' })
  releases.forEach(release => release())
  // The stub for 103 keeps answering 4, so the 2 can come only from `changeLock` writing its
  // result into the reopened record.
  await vi.waitFor(() => expect(detail.houseBasicInfo).toMatchObject({ houseId: '103', saleStatus: 2 }))
})

it('opens a related house although the one before is unlocked meanwhile', async () => {
  let arrive = () => {}
  answerWith({
    '/house-info/103': { houseId: '103', saleStatus: 4 },
    '/house-info/104': () => new Promise(done => (arrive = () => done({ houseId: '104', saleStatus: 2 }))),
  })
  const onStatusChange = vi.fn()
  const { result: detail } = mountSetup(() => useHouseDetail({ estateId: '5', onStatusChange }))
  await detail.open({ houseId: '103' })
  detail.handleLock({ saleStatus: 4 })
  // From here on 104 is the house asked for. The finished unlock of 103 must therefore not
  // invalidate the pending load, or its answer would be dropped and 103 would stay on show.
  const related = detail.handleRelateHouseTap({ houseId: '104' })
  await vi.waitFor(() => expect(onStatusChange).toHaveBeenCalledWith('103', 2))
  arrive()
  await related
  expect(detail.houseBasicInfo?.houseId).toBe('104')
})
