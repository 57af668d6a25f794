/** Leaving a page by its own buttons asks like the phone's back does, as long as something entered would be lost. */
import { afterEach, expect, it } from 'vitest'
import type { Account } from '../backend/tour'
import { openPhone, type Phone } from './phone'

let phone: Phone
afterEach(async () => {
  // Closed before the errors are checked, so a failing check leaves no phone open.
  await phone.close()
  expect(phone.errors).toEqual([])
})

const enterPrompt = () => phone.top.getByRole('textbox').last().fill('哪些客户需要跟进？')
async function attachFile() {
  // The wait starts before the tap, which may open the chooser at once.
  const choosing = phone.page.waitForEvent('filechooser')
  await phone.top.getByRole('button', { name: '附件' }).tap()
  await (await choosing).setFiles({ name: '户型.txt', mimeType: 'text/plain', buffer: Buffer.from('三房') })
  // The server numbers a name that it knows already.
  await phone.top.getByText(/^户型.*\.txt$/).waitFor()
}

it.each<[string, () => Promise<void>, Account?]>([
  ['/qvapp-vor-claw/index/index', enterPrompt],
  ['/qvapp-vor-claw/index/index', attachFile],
  ['/qvapp-vor-claw/channel-session/index', enterPrompt],
  ['/qvapp-resources/ai/agent', enterPrompt],
])(
  'asks before the back button of %s gives up what was entered, case %#',
  async (url, enter, as = 'consultant') => {
    phone = await openPhone({ as })
    await phone.visit(url)
    await enter()
    await phone.top.getByRole('button', { name: '返回', exact: true }).tap()
    await phone.page.locator('.phone-question').getByText('内容尚未保存').waitFor()
    // The question must not have left the page yet. `data-route` has no leading slash, so
    // '/qvapp-resources/ai/agent' is compared as 'qvapp-resources/ai/agent'.
    expect(await phone.top.getAttribute('data-route')).toBe(url.slice(1))
  },
)

const module = '/qvapp-vrz/qvappPage'
type Choice = [button: string, url: string, as: Account, choose: () => Promise<void>]
/**
 * Takes whichever checkbox or switch comes first in the page, so one function serves the four
 * addresses listed last.
 */
const tick = () => phone.top.locator('[role=checkbox], [role=switch]').first().tap()

it.each<Choice>([
  [
    '返回',
    `${module}/pages/customer/unionCustomer/index?oppId=40100001&cusId=50100001&masterOppId=40100001&groupId=null`,
    'consultant',
    () => phone.top.getByRole('checkbox').first().tap(),
  ],
  [
    '返回应用',
    `${module}/managerpages/salesControl/index`,
    'manager',
    async () => {
      await phone.top.getByRole('button', { name: '管理推盘' }).tap()
      // Either label will do, since what counts is a change and not the state it starts from.
      await phone.top
        .getByText(/^[已未]推盘$/)
        .first()
        .tap()
    },
  ],
  ...[
    '/pages/bind/index?audioId=701000012',
    '/qvapp-aicard/visitorDetail/recording?visitId=601000012&fromThird=1',
    '/qvapp-aicard/goldenScript/golden-source-set?sourceConfigId=491101',
    '/pages/template/intent-level-config',
  ].map((url): Choice => ['返回', url, 'manager', tick]),
])('asks before "%s" gives up what was chosen on %s', async (button, url, as, choose) => {
  phone = await openPhone({ as })
  await phone.visit(url)
  await choose()
  // The name matches as a part of a longer one, so '返回' would also find '返回应用'; the first match is
  // tapped.
  await phone.top.getByRole('button', { name: button }).first().tap()
  await phone.page.locator('.phone-question').getByText('内容尚未保存').waitFor()
})

it.each<[string, string[]]>([
  ['/qvapp-report/report/detail?mode=static&id=560013', ['PDF']],
  ['/qvapp-resources/resources/projectLib', ['培训资料', '第1周晨会纪要.pdf']],
])('leaves %s while a document is on its way', async (url, taps) => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  // The request is never answered, so the document stays on its way for the whole test.
  await page.route(/\.pdf/, () => {})
  await phone.visit(url)
  for (const text of taps) await top.getByText(text, { exact: true }).tap()
  // Without this wait the back button could be tapped before the document was asked for.
  await page.locator('.phone-mask').waitFor()
  await top.getByRole('button', { name: '返回', exact: true }).tap()
  // The page has to disappear without a question. The address is cut to its route:
  // '/qvapp-report/report/detail?mode=static&id=560013' becomes 'qvapp-report/report/detail'.
  await page.locator(`.page[data-route="${url.slice(1).split('?')[0]}"]`).waitFor({ state: 'detached' })
})
