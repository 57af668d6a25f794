/*
 * Taps figures in the overview and the sales ranking, then reads the parameters stored for the
 * list page that would open. Those parameters outlive a single page, so each run first plants the
 * scope of an earlier list and checks that it is gone afterwards. The last case expects a message
 * in place of a page.
 */
import { type Component } from 'vue'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { openPage } from '@/platform/pages'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import SaleRanking from '@/qvapp-vrz/qvappPage/managerpages/statistical/components/SaleRanking.vue'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { chipSelection, storedParams } from '@/qvapp-vrz/util/statisticalParams'
import { setStatisticalParams } from '@/vorenza/qv-base/utils/gutils'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import OverviewInfo from './OverviewInfo.vue'

// Replaces `openPage` alone and keeps the module's other exports real, so a tap stores its
// parameters without leaving the page.
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), openPage: vi.fn() }))

beforeEach(() => {
  // The mock is shared by the whole file; calls left from earlier cases would break the last test,
  // which expects none.
  vi.mocked(openPage).mockClear()
  saveAuthConfig({ user: { currentEstateId: 'e1', currentRoleCode: 'XSJL' } as any })
})

const overview = {
  detail: { deal: [{ name: '签约套数', value: 2, dataType: 3 }], flowCus: {} },
  select: chipSelection(),
  selectEstateIds: ['e1'],
}

// The `id` starts with the project and ends with the salesperson, if there is one: 'e1--' for the
// overview, 'e1--7' for the ranking row with `saleId` 7.
it.each<[string, Component, object, string[], string]>([
  ['overview', OverviewInfo, overview, ['签约套数'], 'e1--'],
  ['ranking', SaleRanking, {}, ['签约转化率', '签约套数', '确定', '许诺'], 'e1--7'],
])('opens deals from the %s without the scope of an earlier list', async (_, view, props, taps, id) => {
  answerWith({ '/sale/rank': [{ saleId: 7, name: '许诺', value: 2 }] })
  setStatisticalParams({ saleId: 5, teamId: 3, name: '周宁' })
  const { root } = mount(view, { ...props })
  for (const name of taps)
    await vi.waitFor(() =>
      [...root.querySelectorAll<HTMLElement>('button, li')]
        .find(one => one.textContent.includes(name))!
        .click(),
    )
  expect(storedParams()).toMatchObject({ id, dataType: 3 })
  // The planted 5 must not survive, neither here nor as a `teamId`.
  expect(storedParams()).not.toMatchObject({ saleId: 5 })
  expect(storedParams()).not.toHaveProperty('teamId')
})

it('opens no list for a figure of several projects, as the lists hold the customers of one', async () => {
  const { toasts, end } = useBackend()
  onTestFinished(end)
  const detail = { newCustomer: [{ name: '新增客户', value: 3 }], flowCus: {} }
  const { tap } = mount(OverviewInfo, { ...overview, detail, selectEstateIds: ['e1', 'e2'] })
  await tap('新增客户')
  expect([toasts, vi.mocked(openPage).mock.calls]).toEqual([['多个项目暂不支持穿透，请先选择一个项目'], []])
})
