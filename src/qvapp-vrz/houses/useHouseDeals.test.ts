import { expect, it, vi } from 'vitest'
import { openPage } from '@/platform/pages'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useHouseDeals } from './useHouseDeals'

vi.mock('@/platform/pages', async original => ({ ...(await original()), openPage: vi.fn() }))

it.each([
  [40, 'pre-unocss'],
  [50, 'detail-unocss'],
])('opens an application of kind %d on its own page', async (detailApplyType, page) => {
  answerWith({ '/auditing-apply': '7', '/app/detail': { detailApplyType } })
  const houseBasicInfo = { houseId: 'h', saleStatus: 3 }
  const deals = useHouseDeals({ show: true, houseBasicInfo, currentRoleCode: 'ZYGW', saleHouseRef: [] })
  await vi.waitFor(() => expect(deals.applyId.value).toBe('7'))
  await deals.openApplication()
  expect(openPage).toHaveBeenLastCalledWith(expect.stringMatching(`/${page}\\?applyId=7$`))
})
