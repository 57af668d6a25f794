/** Each figure of the managers' dashboards leads to a page of as many records. */
import dayjs from 'dayjs'
import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import type { Component } from 'vue'
import { backendOf } from '#backend/testing/ask'
import { splitUrl } from '@/platform/pages'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ClientStatistical from '@/qvapp-vrz/qvappPage/managerpages/statistical/components/ClientStatistical.vue'
import ManagerDealStatistic from '@/qvapp-vrz/qvappPage/managerpages/statistical/components/ManagerDealStatistic.vue'
import StatisticsOverview from '@/qvapp-vrz/qvappPage/managerpages/statistical/components/StatisticsOverview.vue'
import {
  analysisListQuery,
  buildStatisticCustomerQuery,
} from '@/qvapp-vrz/qvappPage/pages/statistic-customer-list/query'
import {
  readBarAnswer,
  readStatisticalRecord,
  requestFigure,
} from '@/qvapp-vrz/qvappPage/pages/statistical/detailCore'
import { chipSelection, drillPages, storedParams } from '@/qvapp-vrz/util/statisticalParams'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import customers from './customers'
import deals from './deals'
import overview from './overview'

/**
 * Mounts the dashboard panels on the backend services, clicks their figures and compares the value
 * shown with what the opened page would count. A click pushes its url to `opened` and leaves its
 * parameters in storage; `counted` takes both and sends that page's own query. `running` holds the
 * number of the panel's unanswered requests and tells the test when loading is over. The array is
 * hoisted because the mock below, which vitest moves above the imports, writes to it.
 */
const opened = vi.hoisted(() => [] as string[])
vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  // `push` returns the new length, at least 1, so `ok` is truthy.
  openPage: async (url: string) => ({ ok: opened.push(url) }),
}))

const { ask, as } = backendOf(customers, deals, overview)
const manager = as('9035', '1102')
let running = 0
const phone = useBackend(
  new Proxy(
    {},
    {
      // Reading any property gives a handler, so no route needs listing here.
      get: (_, route: string) => (request: any) => {
        running++
        // `finally` also runs when a request fails, so a refusal cannot keep `running` above zero
        // and the wait below from ending.
        return ask(route, route.startsWith('GET') ? undefined : request.data, manager).finally(
          () => running--,
        )
      },
    },
  ),
)
afterAll(phone.end)
beforeEach(() => {
  // Emptied in place, since the mock writes to this same array.
  opened.length = 0
  saveAuthConfig({ user: { currentEstateId: '5102', currentRoleCode: 'XSJL' } as any })
})

/**
 * A whole past calendar month: in March it runs from 1 January to the end of 31 January. The times
 * follow the spread below, so they win over those of the chip.
 */
const month = dayjs().subtract(2, 'month')
const selectDate = {
  ...chipSelection('本月'),
  startTime: +month.startOf('month'),
  endTime: +month.endOf('month'),
}

const post = async (path: string, body: object) => (await ask(`POST ${path}`, body, manager)).data
/**
 * The total is read rather than the rows, so the first page is enough.
 */
const listOf = async (query: object) =>
  (await post('/vazaviv-crm/crm/customer-center/app/v1/statistics-customers', { ...query, pageNo: 1 }))
    .totalRecords

/** What the page on top counts. */
async function counted(isMoney: boolean) {
  // Taking the url off also leaves `opened` empty for the next button.
  const { route, query } = splitUrl(opened.pop()!)
  const record = storedParams()
  if (`/${route}` === drillPages.analysis) return listOf(analysisListQuery(record.newParams!))
  if (`/${route}` === drillPages.customers)
    return listOf(buildStatisticCustomerQuery(record, false, String(query.pageSource ?? '')).query)
  if (`/${route}` === drillPages.deals) {
    const table = await post('/vazaviv-statistics/cdp/v3/scene-customer/done-statistics/cus-data', record)
    // One answer carries both the sum and the number of deals; the caller knows which one the
    // button showed.
    return isMoney ? table.totalPrice : table.totalNum
  }
  const page = readStatisticalRecord(record)
  return readBarAnswer(await requestFigure(page, 'customerStatisticsV2'), page).total
}

/**
 * Commas go first, so that "1,234.5" gives 1234.5 and not two numbers; a missing element gives an
 * empty list.
 */
const numbersIn = (text = '') => (text.replaceAll(',', '').match(/[\d.]+/g) ?? []).map(Number)

it.each<[string, Component, object]>([
  ['overview', StatisticsOverview, {}],
  ['visitors', ClientStatistical, { selectDate, startView: 0 }],
  ['followed customers', ClientStatistical, { selectDate, startView: 1 }],
  ['new customers', ClientStatistical, { selectDate, startView: 2 }],
  ['visitors of all times', ClientStatistical, { selectDate: chipSelection('全部'), startView: 0 }],
  ['deals', ManagerDealStatistic, { selectDate }],
])('%s', async (_, panel, props) => {
  const { root } = mount(panel, { ...props })
  const selector = 'button.cell:not(.tile), button.total-line, .custom-bar button, .pie-chart button'
  // Waits for nine idle turns in a row; a request seen in between starts the count again, as one
  // answer may lead to the next request.
  for (let quiet = 0; quiet < 9; quiet = running ? 0 : quiet + 1) await new Promise(done => setTimeout(done))
  const figures: string[] = []
  const pages: string[] = []
  for (const button of root.querySelectorAll<HTMLElement>(selector)) {
    const name = button.textContent.trim()
    const shown = numbersIn(button.querySelector('.value, b')?.textContent)
    // In a pie chart only the first number counts; elsewhere all numbers in the element are added,
    // so "3 / 5" gives 8.
    const value = button.matches('.pie-chart *') ? shown[0] : shown.reduce((sum, one) => sum + one, 0)
    button.click()
    // A button that opens no page has nothing to compare.
    if (!opened.length) continue
    figures.push(`${name}: ${value}`)
    pages.push(`${name}: ${await counted(/万/.test(name) || panel === ManagerDealStatistic)}`)
  }
  // Without this, a panel that rendered no figures would pass, as two empty lists are equal.
  expect(figures.length).toBeGreaterThan(0)
  expect(pages).toEqual(figures)
})
