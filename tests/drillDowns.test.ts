/** From a figure of the data board to the records behind it. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

const open = (page: string) => phone.visit(`/qvapp-quantum/dataDetail/${page}`)
/**
 * Builds the query with which a figure of the board opens its detail page. The consultant 9001 in
 * it is the one that the requests below are expected to name.
 */
const jump = (metric: string, period: string) =>
  `staffMetricCode=${metric}&staffUserId=9001&staffPeriod=${period}`
/**
 * The wait stands first in the array, so it is listening before act() runs. The star at the end
 * admits a query, and the result is the body that was sent.
 */
const sent = async (path: string, act: () => Promise<unknown>) =>
  (await Promise.all([phone.page.waitForRequest(`**/quantum${path}*`), act()]))[0].postDataJSON()

it("pages the period strip, and opens one consultant's customers from it", async () => {
  const { page, top } = phone
  await open(`intentCount?${jump('high_intent_customer_count', 'LAST_7_DAYS')}`)
  await top.getByText('A级客户').waitFor()
  const earlier = await sent('/data/intent/periods', () =>
    top.locator('.column-swiper .scroller').evaluate(async strip => {
      // The strip first scrolls to its end by itself; only a later scroll counts as the user's.
      while (!strip.scrollLeft) await new Promise(requestAnimationFrame)
      // One more frame lets the scroll event of that first movement pass, so that it isn't taken
      // for the one caused below.
      await new Promise(requestAnimationFrame)
      strip.scrollTo(0, 0)
    }),
  )
  // Scrolling back to the start asks for earlier periods, and the consultant from the address has
  // to stay in the request.
  expect(earlier).toMatchObject({ direction: 'left', offset: 10, userListIds: ['9001'] })

  await top.getByRole('tab', { name: '年', exact: true }).tap()
  await top.getByRole('button', { name: /意向B/ }).tap()
  await top.getByText('B级客户').waitFor()
  // Not awaited before the tap that causes it. The pattern runs over the raw body, so it also
  // depends on the order: first the level B, then the user 9001. Requests without a body count as
  // empty text.
  const list = page.waitForRequest(request =>
    /"intent_level".*"B".*"user_id".*"9001"/.test(request.postData() ?? ''),
  )
  await top.locator('.column.light').tap()
  await list
  await page.waitForURL(/qvapp-customer\/customer\/index/)
})

it('plays the hits behind a risk point and opens the full recording', async () => {
  const { page, top } = phone
  await open(`warningList?${jump('risk_trigger_count', 'ALL')}`)
  await top.getByText('私自让价').tap()
  // The sheets lie over each other, so each step names the dialog it acts in.
  await page.getByRole('dialog', { name: '销售顾问排名' }).getByText('触发次数').tap()
  await page.getByRole('dialog', { name: '私自让价' }).getByText('查看完整录音').tap()
  await page.waitForURL(/voice-detail/)
})

it("asks for a resistance point's texts with the page's own period", async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-quantum/index')
  await top.getByText('最近一条数据同步于').first().waitFor()
  await open('attentionIndex')
  await page.getByRole('button', { name: '我知道了' }).tap()
  await top.getByRole('tab', { name: '总', exact: true }).tap()
  const body = await sent('/data/resistance-point/texts', () => top.getByText('总价偏高').tap())
  // The end of the period moves with the clock, so it is compared with the endTime of the same
  // request instead of a fixed value. Only the start is fixed.
  expect(body.customerParam.tempCondition.conditions[0].values).toEqual(['2022-01-01 00:00:00', body.endTime])
  await page.getByText('查看全部').tap()
  await top.getByText(/抗性点涉及原文 \d+/).waitFor()
})

it('narrows an analysis to a dimension and a consultant, and goes back', async () => {
  const { top } = phone
  await open('demandAnalyse?modelId=430003')
  await top.getByText('许诺').waitFor()
  await top.getByRole('button', { name: /购买力/ }).tap()
  // The dimension has to be open before the consultant is tapped, or the request would go out
  // without its dimensionId.
  await top.getByRole('button', { name: /首付来源/ }).waitFor()
  const body = await sent('/demand/speech/stat', () => top.getByText('许诺').tap())
  expect(body).toMatchObject({ userId: '9001', dimensionId: '购买力' })
  // One step back has to lead to the overview of all dimensions, which shows by one that was
  // hidden while the analysis was narrowed.
  await top.getByLabel('返回上一级').tap()
  await top.getByRole('button', { name: /基本情况/ }).waitFor()
  expect(phone.errors).toEqual([])
})
