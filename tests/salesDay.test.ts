/** What agent, desk, consultant and manager do reaches one another's pages, in the app and the sales module. */
import { afterEach, expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { world } from '../backend/world'
import { appUrl, openPhone, type Phone } from './phone'

const statistics = '/qvapp-vrz/qvappPage/managerpages/newStatistical/pages'
const report = '/report/v2/add-rep-agent-report'
const visits = '/vazaviv-crm/crm/visit/v1'
const deals = '/vazaviv-crm/deal/apply/v1/app'

let phone: Phone | undefined
afterEach(async () => {
  // The errors are read while the phone is still open but checked after it is closed, so a failing
  // check leaves no phone running.
  const errors = phone?.errors
  await phone?.close()
  expect(errors).toEqual([])
})

/**
 * A string matches anywhere within an element's text, and the wait times out if the first match
 * does not become visible, so a call is an assertion in itself.
 */
const sees = ({ top }: Phone, text: string | RegExp) => top.getByText(text).first().waitFor()
/** Moves within the running app. */
const go = ({ page }: Phone, url: string) => page.evaluate(to => void (location.hash = to), url)

/** Returns a function that sends requests as this person, without a page. */
async function signIn(username: string) {
  // The inner function reads this variable at each call: the login request goes out with an empty
  // token, and later requests carry the one the login returned.
  let token = ''
  async function ask(path: string, body?: object) {
    const headers = { 'Content-Type': 'application/json', 'X-Auth-Token': token }
    // Without a body this is undefined, spreading it adds nothing, and fetch sends a GET. With a
    // body the request becomes a POST.
    const request = body && { method: 'POST', body: JSON.stringify(body) }
    const { code, data, msg } = await (await fetch(appUrl(path), { headers, ...request })).json()
    // The code is compared as text, so 0 and '0' both count as success. Throwing fails the test at
    // the refused step, with its path in the message.
    if (String(code) !== '0') throw new Error(`${path}: ${msg}`)
    return data
  }
  token = await ask('/login', { username, password: 'Abc12345' })
  return ask
}

it('shows a recommended visitor’s reception, follow-up and subscription to the manager everywhere', async () => {
  // The logins run side by side, but Promise.all keeps the order of the list, so the names on the
  // left must follow that order.
  const [agent, desk, consultant, manager] = await Promise.all(
    [moduleAccounts.channelAgent, moduleAccounts.desk, '13800000034', moduleAccounts.manager].map(signIn),
  )
  const [name, number] = ['钟离月', '13955550401']
  const form = { name, phone: number }
  // Each property becomes one field entry: the first is { colName: 'name', fieldValue: '钟离月' }.
  const fields = Object.entries(form).map(([colName, fieldValue]) => ({ colName, fieldValue }))
  const [{ repId }] = await agent(report, { form: [{ data: fields }] })
  const { saleId } = world.people.find('9034')!
  // The repId ties this visit to the agent's report, so the report has to be made first.
  await desk(`${visits}/visit`, { phone: number, remarkName: name, repId, saleId, ifEffective: 1 })

  // The visit that the desk registered is found by its phone number. Its visitId is then needed
  // for the reception, the recording and the completion.
  const [{ visitId }] = (await consultant('/vazaviv-crm/crm/visit/v3/visit', { phone: number, status: 1 }))
    .data
  const { oppId } = await consultant(`${visits}/sale/reception`, { visitId })
  await consultant('/voice/bindRecord', { receptionId: visitId, recordReceiveMarkList: ['HB24010019.mp3'] })
  await consultant('/vazaviv-crm/crm/customer-center/app/v1/visit/complete', { visitId })
  // The badge's recording is transferred and transcribed in the background.
  async function isAnalysed() {
    const { visitDetailInfos } = await manager('/ai-voice/app/report/detail/latest')
    return visitDetailInfos.find((one: any) => one.customerInfo.name === name).visitInfo.analyzeStatus === 2
  }
  await expect.poll(isAnalysed, { timeout: 30_000, interval: 500 }).toBe(true)

  phone = await openPhone({ as: moduleAccounts.manager })
  // The page's id is the oppId with its first character replaced by 1: 40100039 would become
  // 10100039. This first page is loaded in full, because go needs an app that is already running.
  await phone.visit(`/qvapp-customer/detail/index?id=1${oppId.slice(1)}`)
  await sees(phone, '首次到访，婚房自住')
  await go(phone, '/qvapp-aicard/dailyReport/index?reportId=latest')
  await sees(phone, name)

  const followUp = { followType: '去电', content: '想先看贷款测算。' }
  const written = Object.entries(followUp).map(([fieldId, fieldValue]) => ({ fieldId, fieldValue }))
  await consultant('/crm/v3/save-follow', { oppId, data: [{ data: written }] })

  // The house is picked by its present sale status, not by a fixed id, and the test cannot go on
  // without a match.
  const house = world.sales.houses
    .ofEstate('1102')
    .find(one => one.building.id === '5602000003' && world.sales.deals.saleStatusOf(one) === 2)!
  await consultant(`${deals}/add`, {
    detailApplyType: 50,
    customers: [{ oppId, cardNo: '33010619880512203x', cardType: 1 }],
    applyDetailReqs: [{ houseId: house.id, roomTradePrice: house.totalPrice }],
  })
  // The answer to the application is not used, so its id is looked up by house for the manager to
  // approve.
  const applyId = await consultant(`${deals}/auditing-apply?houseId=${house.id}`)
  await manager(`${deals}/approve`, { applyId })

  await go(phone, '/qvapp-follow/follow/follow')
  await phone.top.locator('.follow-cell', { hasText: name }).tap()
  await sees(phone, followUp.content)
  for (const detailType of ['VISIT', 'SUB']) {
    await go(phone, `${statistics}/visitDetailList?detailType=${detailType}`)
    await sees(phone, name)
  }
}, 150_000)

it('brings a comment on a consultant to their chat, and opens that comment from there', async () => {
  const comment = '沙盘讲解可以再短一些'
  const manager = await signIn(moduleAccounts.manager)
  await manager('/staff/app/sales-center/staff/9031/detail/comments', {
    content: comment,
    rootCommentId: '0',
    replyToUserId: '0',
  })

  // The phone opens only after the comment is posted, and under another account than its author's.
  phone = await openPhone({ as: moduleAccounts.teamLeader })
  await phone.visit('/pages/message/index')
  await phone.top.locator('.message-cell', { hasText: '有人评论了你的员工详情' }).click()
  await phone.top.getByRole('button', { name: '查看评论' }).last().tap()
  await phone.top.locator('[id^=staff-comment]', { hasText: comment }).waitFor()
})
