/*
 * Covers the way to the building page and the request that page sends. The first test mounts the
 * page and reads its statistics request. The others group raw buildings by phase, navigate to the
 * first one and read the address handed to `openPage`, which is mocked so that nothing opens.
 */
import { expect, it, vi } from 'vitest'
import { openPage } from '@/platform/pages'
import { pageUrl } from '@/platform/pages/query'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { navigateHouseViewManager } from '../helpers/navigateHouse'
import { groupBuildsByPhase } from '../helpers/tradeMappers'
import HouseSourceView from './houseSourceView.page.vue'

// The rest of the module stays real, and only `openPage` becomes a spy.
vi.mock('@/platform/pages', async original => ({ ...(await original()), openPage: vi.fn() }))

it('asks for the building and the figures it was opened from, without what only the page shows', () => {
  saveAuthConfig({ user: { currentEstateId: '5', currentOpId: '7' } as any })
  const sent = answerWith({})
  // Kept apart from `shown` so that the expected request can be written as these keys plus the
  // period. `toEqual` fails on a further key with a value, so a display text that slipped into the
  // request would be noticed.
  const figures = { estateId: '5', opId: '7', teamId: '3', buildId: '9', kind: 'KIND_CARPORT' }
  const shown = { estateStage: '默认', buildPartition: 'A区', buildName: '3栋', title: '回款统计' }
  const query = { ...figures, ...shown, tradeType: 'RETURN', startTime: 1000, endTime: 2000 }
  mount(HouseSourceView, {}, pageUrl('', query))
  expect(sent('/return-house-build-unit-statistics')).toEqual([
    { ...figures, startTime: 1000, endTime: 2000 },
  ])
})

it.each([
  [{ kind: 'KIND_CARPORT' }, 'KIND_CARPORT'],
  [{}, 'KIND_RESIDENCE'],
])('opens a building with %j as %s', async (given, kind) => {
  const [phase] = groupBuildsByPhase([{ buildId: '9', buildName: '地下车库', ...given }])
  await navigateHouseViewManager({ phase, item: phase.items[0] })
  // The cases share one spy, so the latest call is the one that counts.
  expect(openPage).toHaveBeenLastCalledWith(expect.stringContaining(`kind=${kind}`))
})

it('finds a building that came with neither id nor stage', async () => {
  answerWith({ '/builds': [{ name: '一期', builds: [{ buildId: '9', buildName: '5栋' }] }] })
  // The name `5栋` is all there is to match against the `/builds` answer, whose building then
  // supplies `buildId=9`.
  const [phase] = groupBuildsByPhase([{ buildName: '5栋' }])
  await navigateHouseViewManager({ phase, item: phase.items[0], params: { estateId: '5' } })
  expect(openPage).toHaveBeenLastCalledWith(expect.stringContaining('buildId=9'))
})
