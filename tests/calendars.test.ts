/*
 * Drives the date pickers of a gallery page in a browser whose clock stands still, and reads what
 * they hand over from the text that the page prints. The dynamic picker gets its days from a
 * service, which the tests answer themselves or cut off; each test that does so removes its route
 * again, as the phone is shared. The gallery is loaded afresh before each test, so no choice
 * carries over.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant', timezoneId: 'Asia/Shanghai' })
  // A Thursday.
  await phone.page.clock.setFixedTime(new Date('2026-03-12T10:00:00+08:00'))
})
beforeEach(() => phone.visit('/dev/gallery/index?section=Calendars'))
afterAll(() => phone.close())

const tap = (name: string) => phone.page.getByRole('button', { name, exact: true }).last().tap()
const said = () => phone.page.locator('.said').first().innerText()
const confirm = () => phone.page.getByRole('dialog').getByRole('button', { name: '确定' })

/** The service says other days than the phone would. */
const answerWith = (start: string, end: string) =>
  phone.page.route('**/dynamics-time/preview*', route =>
    route.fulfill({
      json: { code: '0', data: { startTime: `${start} 00:00:00`, endTime: `${end} 23:59:59` } },
    }),
  )
const forget = () => phone.page.unroute('**/dynamics-time/preview*')

it('starts with the last day, and keeps the rule with the days that the service names', async () => {
  await answerWith('2026-03-01', '2026-03-02')
  await tap('动态时间')
  await phone.page.getByText('2026/03/01~2026/03/02').waitFor()
  await forget()
  await answerWith('2026-03-03', '2026-03-09')
  await phone.page.getByLabel('过去几天').fill('7')
  await phone.page.getByText('2026/03/03~2026/03/09').waitFor()
  await confirm().tap()
  await expect.poll(said).toMatch('dynamic: ')
  // The printed text is a label followed by JSON: first the two days, then the choice with its
  // rule. The rule is kept so that reopening can restore the 7.
  const [days, choice] = JSON.parse((await said()).replace('dynamic: ', ''))
  expect(days).toEqual(['2026-03-03', '2026-03-09'])
  expect(choice).toMatchObject({ value: days, item: { timeType: 'LAST', variable: '7' } })
  await tap('动态时间')
  await phone.page.getByText('2026/03/03~2026/03/09').waitFor()
  await expect.poll(() => phone.page.getByLabel('过去几天').inputValue()).toBe('7')
  await forget()
})

it('refuses a count beyond 500 and works out the days itself while the service is down', async () => {
  await phone.page.route('**/dynamics-time/preview*', route => route.abort())
  await tap('动态时间')
  await phone.page.getByLabel('过去几天').fill('501')
  await phone.page.getByText('请输入1-500的数字').waitFor()
  await expect.poll(() => confirm().isDisabled()).toBe(true)
  // With the service cut off, the days come from the fixed clock: for Thursday, 12 March, the week
  // runs from Monday the 9th to Sunday the 15th.
  await phone.page.getByRole('radio', { name: '本周' }).tap()
  await phone.page.getByText('2026/03/09~2026/03/15').waitFor()
  await expect.poll(() => confirm().isDisabled()).toBe(false)
  await forget()
})

it('takes a range across months, its ends in any order, at most a year wide', async () => {
  await tap('日期范围')
  await expect.poll(() => confirm().isDisabled()).toBe(true)
  // The later day is tapped first, yet the result has to list 27 February before 12 March.
  await tap('2026-03-12')
  await tap('上个月')
  await tap('2026-02-27')
  await confirm().tap()
  await expect.poll(said).toContain('["2026-02-27","2026-03-12"]')
  await tap('日期范围')
  await tap('2026-03-31')
  // Twelve steps lead from March 2026 to March 2025. With 31 March 2026 as one end, 31 March 2025
  // is the last day still allowed; the day before it and the way further back are off.
  for (let month = 0; month < 12; month++) await tap('上个月')
  const isOff = (name: string) => phone.page.getByRole('dialog').getByRole('button', { name }).isDisabled()
  await expect
    .poll(() => Promise.all(['2025-03-30', '2025-03-31', '上个月'].map(isOff)))
    .toEqual([true, false, true])
})
