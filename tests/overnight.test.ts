/** The app stays open overnight. The back end has the second day all the time: only the phone's clock is moved. */
import { afterEach, expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { openPhone, type Phone } from './phone'

let phone: Phone
afterEach(async () => {
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

const dayText = (date: Date) => date.toLocaleDateString('sv')
const morning = new Date()
const evening = new Date(morning)
evening.setDate(morning.getDate() - 1)
evening.setHours(21, 30)
const [yesterday, today] = [evening, morning].map(dayText)

async function stayUp(url: string) {
  await phone.page.clock.install({ time: evening })
  await phone.visit(url)
}
const sleep = () => phone.page.clock.fastForward(morning.getTime() - evening.getTime())

const answerFor = (day: string, path: string) =>
  phone.page.waitForResponse(
    response =>
      response.url().includes(path) && response.request().postDataJSON().startTime === `${day} 00:00:00`,
  )

it('shows today’s visits under "今日" the next morning', async () => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  await stayUp('/qvapp-aicard/aiCard/cardList')
  const period = top.locator('.search-filter button').first()
  const visits = top.locator('article')
  await visits.first().waitFor()
  await period.tap()
  await Promise.all([
    answerFor(yesterday, '/app/visit/page'),
    page.getByRole('radio', { name: '今日' }).tap(),
  ])
  await expect.poll(() => period.innerText()).toBe('今日')
  await visits.first().getByText(/今天/).waitFor()
  const evenings = await visits.first().innerText()

  await Promise.all([answerFor(today, '/app/visit/page'), sleep()])
  await expect.poll(() => visits.first().innerText()).not.toBe(evenings)
  expect(await period.innerText()).toBe('今日')
  expect(await top.getByText(/昨天 \d/).count()).toBe(0)
})

it('shows today’s recordings under "今日" the next morning', async () => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  await stayUp('/qvapp-aicard/recordingCenter/index')
  await top.getByRole('button', { name: '时间', exact: true }).tap()
  const choose = page.getByRole('dialog').getByRole('button', { name: '今日' })
  await Promise.all([answerFor(yesterday, '/app/audios/page'), choose.tap()])
  await Promise.all([answerFor(today, '/app/audios/page'), sleep()])
  await top.getByRole('button', { name: '今日', exact: true }).waitFor()
})

it.each([
  ['a consultant', moduleAccounts.consultant, '/qvapp-vrz/qvappPage/pages/codeToCheckIn/index'],
  ['the desk', moduleAccounts.desk, '/qvapp-reception/receptionPages/codeToCheckIn/checkInList'],
])('shows %s the new day’s sign-ins the next morning', async (_, as, url) => {
  phone = await openPhone({ as })
  const { page, top } = phone
  await page.route(/sign\/c\/sale-sign/, route => {
    const { signTime } = route.request().postDataJSON() ?? {}
    const day = signTime ?? new URL(route.request().url()).searchParams.get('signTime')
    const signStatus = day.replaceAll('/', '-').startsWith(yesterday)
    const row = {
      name: '程野',
      saleName: '程野',
      signStatus,
      signTime: signStatus ? `${yesterday} 08:40` : '',
    }
    return route.fulfill({ json: { code: '0', data: { ...row, users: [row] } } })
  })
  await stayUp(url)
  await top.getByText('已签到 08:40').waitFor()
  await sleep()
  await top.getByText('已签到 08:40').waitFor({ state: 'detached' })
  await top.getByText('未签到', { exact: true }).last().waitFor()
  if (as === moduleAccounts.consultant) await top.getByRole('button', { name: '扫码签到' }).waitFor()
})

it.each([
  ['follow-ups', '/qvapp-follow/filter/filter', '跟进方式', '短信'],
  ['reviews', '/qvapp-beta/customerTrim/filter', '盘客表状态', '未完善'],
])('keeps a choice in the open filter of %s the next morning', async (_, url, field, option) => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  await stayUp(url)
  await top.getByLabel(field).tap()
  await page.getByRole('dialog').getByText(option, { exact: true }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).tap()
  const chosen = top.getByLabel(`${field}：${option}`)
  await chosen.waitFor()
  const readAgain = page.waitForResponse(response => response.url().includes('/estate/consultants'))
  await sleep()
  await (await readAgain).finished()
  await page.evaluate(() => new Promise(done => setTimeout(done, 100)))
  expect(await chosen.count()).toBe(1)
})
