/** After a new filter, tab or keyword a list starts at its top. */
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(() => phone.close())

async function chooseStatus() {
  await phone.top.getByRole('button', { name: '全部状态' }).tap()
  await phone.top.getByText('未学', { exact: true }).first().tap()
}
/**
 * Takes a tab that is not selected, so the tap changes the list whichever tab the page opens with.
 */
const chooseTab = () => phone.top.getByRole('tab', { selected: false }).first().tap()

// The third column matches the request to wait for after the change. Where it is "**", the next
// response of whatever kind will do.
it.each([
  ['the essays by a filter', '/qvapp-aicard/essay/essayList', '**/essay/*', chooseStatus],
  ['the quotes by a tab', '/qvapp-aicard/goldenScript/golden-filter-page?sourceType=1', '**', chooseTab],
  ['the tasks by a status', '/qvapp-follow/task/index', '**', chooseTab],
])('narrows %s', async (_, route, request, narrow) => {
  const { page, top } = phone
  await phone.visit(route)
  const area = top.locator('.page-scroller')
  const scroll = () => area.evaluate(({ scrollTop }) => scrollTop)
  // The browser limits scrollTop to the height of the content, so 700 comes back only once enough
  // rows are loaded. Without this the later check for 0 would also pass on a list that was never
  // scrolled.
  await expect.poll(() => area.evaluate(box => ((box.scrollTop = 700), box.scrollTop))).toBe(700)
  // The wait begins before the tap so that a quick answer is not missed.
  const answered = page.waitForResponse(request)
  await narrow()
  await answered
  await expect.poll(scroll).toBe(0)
})

it('shows the newest sign-ins at the desk after a refresh from further down', async () => {
  const desk = await openPhone({ as: 'reception' })
  // Closes the extra phone even when the test fails halfway, since afterAll knows only the shared
  // one.
  onTestFinished(desk.close)
  await desk.visit('/qvapp-reception/receptionPages/visitorRegister/auto')
  const area = desk.top.locator('.page-scroller')
  await expect.poll(() => area.evaluate(box => ((box.scrollTop = 700), box.scrollTop))).toBe(700)
  await desk.top.getByRole('button', { name: '刷新' }).tap()
  // The rows are back, and the list has not gone to its end with them.
  await expect.poll(() => area.evaluate(box => box.scrollHeight > 1400 && box.scrollTop < 400)).toBe(true)
})
