/** Figures and rows never stand under another choice than their own: neither while it loads, nor after it failed. */
import { afterAll, expect, it } from 'vitest'
import { type Account, moduleAccounts } from '../backend/tour'
import { openPhone, type Phone } from './phone'

/** The tab to tap, or what else changes the choice. */
type Change = string | ((phone: Phone) => Promise<unknown>)

interface FilteredPage {
  as: Account
  /** What holds the page's figures or rows. */
  figures: string
  /** Each change, after the tab of the part that it is tried on. The choices before it have failed to load. */
  changes: [part: string, change: Change][]
}

const { manager, admin, consultant, channelAgent } = moduleAccounts

async function search({ top, page }: Phone) {
  await top.getByRole('searchbox').fill('林晓')
  await page.keyboard.press('Enter')
}

/** Confirms another choice of a picker with one column. */
const pick =
  (name: RegExp, place: number) =>
  async ({ top, page }: Phone) => {
    await top.getByRole('button', { name }).first().tap()
    const sheet = page.getByRole('dialog').filter({ visible: true })
    await sheet.locator('.van-picker-column__item').nth(place).tap()
    await sheet.locator(`.van-picker-column__item--selected:nth-child(${place + 1})`).waitFor()
    await sheet.getByRole('button', { name: '确定' }).tap()
  }

const vrz = '/qvapp-vrz/qvappPage'
const marketing = '/qvapp-marketing/marketingPages'
const dashboard = '.stat-figures, .total-line, .rank-line, .custom-bar, .pie-chart'

/** The drill-down pages below start with the board's period, so it gets one that always has figures. */
async function boardTotal({ page, top }: Phone) {
  // The board explains itself at the first visit.
  await page.addLocatorHandler(page.getByRole('button', { name: '知道了' }), button => button.tap())
  await top.getByRole('tab', { name: '总', exact: true }).tap()
}
/** What a drill-down page loads last: until then it refuses another period. */
const drillDown = '.project-item, .rank-table tbody:not([role]) tr, .attention-box button.row'
const dataCard = '.figure-tiles .figure, .figure-switches .figure, .list-row, .visitor-line'
const byYear = (figures: string, urls: string[]) =>
  Object.fromEntries(
    urls.map((url): [string, FilteredPage] => [url, { as: 'manager', figures, changes: [['', '年']] }]),
  )

const pages: Record<string, FilteredPage> = {
  '/qvapp-quantum/index': { as: 'manager', figures: '.board-card .figure', changes: [['', boardTotal]] },
  ...byYear(drillDown, [
    '/qvapp-quantum/dataDetail/dealCount',
    '/qvapp-quantum/dataDetail/saleAnalyse?modelId=430001',
    '/qvapp-quantum/dataDetail/attentionIndex',
    '/qvapp-quantum/dataDetail/hotWordList',
    '/qvapp-quantum/dataDetail/lunexDeal',
  ]),
  ...byYear(dataCard, [
    '/qvapp-vuredir/index',
    '/qvapp-vuredir/cardDetail/base',
    '/qvapp-vuredir/cardDetail/riskWraning',
    '/qvapp-vuredir/cardDetail/budgetRange',
  ]),
  [`${vrz}/managerpages/statistical/index`]: {
    as: manager,
    figures: dashboard,
    changes: ['概览', '案场客户', '成交统计', '渠道报备', '顾问排名'].map(panel => [panel, '上月']),
  },
  [`${vrz}/adminPages/dataExhibition/index`]: {
    as: admin,
    figures: dashboard,
    changes: [
      ['概览', '本年'],
      ['客户统计', '上月'],
      ['成交统计', '本年'],
      ['渠道报备', '上月'],
    ],
  },
  [`${vrz}/managerpages/newStatistical/index`]: {
    as: manager,
    figures: '.figure-block, .team-chips b, .bar-chart .tip, .rank-panel li, .phase',
    changes: [
      ['概览', '本年'],
      ['客户线索', '上月'],
      ['新增客户', '本年'],
      ['签约客户', '上月'],
      ['渠道数据', '本年'],
    ],
  },
  [`${vrz}/pages/dataBoard/dataBoard`]: {
    as: consultant,
    figures: dashboard,
    changes: [
      ['案场客户', '上月'],
      ['成交统计', '本年'],
    ],
  },
  [`${vrz}/pages/dataBoard/dataBoard?checkTab=1`]: {
    as: consultant,
    figures: dashboard,
    changes: [['', '上月']],
  },
  [`${vrz}/pages/salesControl/viewManager?kind=KIND_RESIDENCE&buildId=5602000005`]: {
    as: manager,
    figures: '.house-list .cell',
    changes: [['', ({ top }) => top.getByRole('tab', { name: /待售/ }).tap()]],
  },
  [`${vrz}/pages/brokerVisitList/index`]: { as: consultant, figures: 'article', changes: [['', search]] },
  [`${marketing}/unlinedBrokerList/index`]: {
    as: channelAgent,
    figures: '.person',
    changes: [['', search]],
  },
  [`${marketing}/statistics/index`]: {
    as: channelAgent,
    figures: '.figure',
    changes: [
      ['', '今日'],
      ['', '招募统计'],
      ['客户统计', pick(/^推荐来源/, 2)],
    ],
  },
  [`${marketing}/teamStatistics/index`]: {
    as: '13800000019',
    figures: '.figure',
    changes: [['', pick(/^推荐来源/, 2)]],
  },
}

const phones = new Map<Account, Promise<Phone>>()
afterAll(async () => {
  for (const phone of phones.values()) await (await phone).close()
})

it.each(Object.entries(pages))('%s', async (url, { as, figures, changes }) => {
  if (!phones.has(as)) phones.set(as, openPhone({ as }))
  const phone = await phones.get(as)!
  const { page, top } = phone
  // A manager's statistics open with a poster.
  await page.context().route('**/good-news-list*', route => route.fulfill({ json: { code: '0', data: [] } }))
  const tab = (name: string) => top.getByRole('tab', { name, exact: true }).tap()
  // Dashes stand for a figure that isn't known.
  const shown = () =>
    top
      .locator(figures)
      .filter({ visible: true, hasNotText: /^\s*--\s*$/ })
      .allInnerTexts()

  for (const [at, [part, change]] of changes.entries()) {
    await page.unrouteAll({ behavior: 'ignoreErrors' })
    if (!at || !part) await phone.visit(url)
    if (part) await tab(part)
    await expect.poll(shown, { timeout: 20_000 }).not.toEqual([])

    let release = () => {}
    const released = new Promise<void>(resolve => (release = resolve))
    await page.route('**/*', async route => {
      if (!['xhr', 'fetch'].includes(route.request().resourceType())) return route.continue()
      await released
      await route.fulfill({ json: { code: '500', msg: '服务繁忙' } })
    })
    await (typeof change === 'string' ? tab(change) : change(phone))
    await expect.poll(shown, { message: `${part}, while it loads` }).toEqual([])
    release()
    await top
      .getByText(/重新加载|重试/)
      .first()
      .waitFor()
    expect(await shown(), `${part}, after it failed`).toEqual([])
  }
})
