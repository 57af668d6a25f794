import { expect, it } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '../testing/answerWith'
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
  detail.handleLock({ saleStatus: 2 })
  arrive()
  await related
  expect(detail.houseBasicInfo?.houseId).toBe('104')
  await detail.lock.save('客户意向强')
  expect([sent('/103/lock'), sent('/104/lock')]).toMatchObject([[{ lockReason: '客户意向强' }], []])
})

it.each(['客户意向强', '客户已交定金'])(
  'asks for a lock only once when its answer was lost: %s',
  async reason => {
    let saleStatus = 2
    const sent = answerWith({
      '/house-info/103': () => ({ houseId: '103', saleStatus }),
      '/103/lock': () => ((saleStatus = 4), failsWith('-88')()),
    })
    const { result: detail } = mountSetup(() => useHouseDetail({ estateId: '5' }))
    await detail.open({ houseId: '103' })
    detail.handleLock({ saleStatus: 2 })
    expect([await detail.lock.save('客户意向强'), await detail.lock.save(reason)]).toEqual([false, true])
    expect([sent('/103/lock').length, detail.houseBasicInfo?.saleStatus]).toEqual([1, 4])
  },
)
