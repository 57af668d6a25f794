import { expect, it } from 'vitest'
import { pageUrl } from '@/platform/pages/query'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import HouseSourceView from './houseSourceView.page.vue'

it('asks for the building and the figures it was opened from, without what only the page shows', () => {
  saveAuthConfig({ user: { currentEstateId: '5', currentOpId: '7' } as any })
  const sent = answerWith({})
  const figures = { estateId: '5', opId: '7', teamId: '3', buildId: '9', kind: 'KIND_CARPORT' }
  const shown = { estateStage: '默认', buildPartition: 'A区', buildName: '3栋', title: '回款统计' }
  const query = { ...figures, ...shown, tradeType: 'RETURN', startTime: 1000, endTime: 2000 }
  mount(HouseSourceView, {}, pageUrl('', query))
  expect(sent('/return-house-build-unit-statistics')).toEqual([
    { ...figures, startTime: 1000, endTime: 2000 },
  ])
})
