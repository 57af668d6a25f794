/** What the user reads, and what leads on, when an answer's stream breaks: at its start, halfway, and while it recovers. */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { Fault } from '../backend/server/faults'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: '13800000011' })
})
afterAll(() => phone.close())

/**
 * The long timeout leaves room for a page that first tries several times by itself before it tells
 * the user anything.
 */
const see = (text: string) => phone.top.getByText(text).last().waitFor({ timeout: 30_000 })
const tap = (name: string) => phone.top.getByRole('button', { name, exact: true }).last().tap()
const offline = { status: 0 }
/** An error as a gateway words it. */
const refused = { status: 502, msg: 'No message available' }

const runs = '/new-agent/conversations/:conversationId/runs'
// Each step pairs a text that must appear with the button to tap next. An empty list means that
// the page has to get over the break without the user. `tries` is how many recoveries are refused,
// and `end` names the button that only a finished answer shows.
describe.each([
  {
    ...{ page: '/qvapp-new-agent/employee-assistant/index', question: '哪些客户有跟进风险？' },
    ...{ start: `${runs}/stream`, recovery: `${runs}/:runId/stream`, tries: 1 },
    end: '重新生成',
    atStart: [['网络异常，请稍后重试', '重试']],
    refusal: [['网关连接失败', '重试']],
    halfway: [['网络异常，请稍后重试', '重试']],
    recovering: [
      ['网络异常，请稍后重试', '重试'],
      ['网关连接失败', '重试'],
    ],
  },
  {
    ...{ page: '/qvapp-vor-claw/index/index', question: '导出跟进报告' },
    ...{ start: '/vorclaw/app/v3/chat/stream', recovery: '/vorclaw/app/v3/chat/stream/resume' },
    ...{ tries: 5, end: /客户情况报告-/ },
    atStart: [['网络异常，请稍后重试', '重新发送']],
    refusal: [['发送失败，请稍后重试', '重新发送']],
    halfway: [],
    recovering: [['回复仍在生成，点击刷新', '回复仍在生成，点击刷新']],
  },
])('$page', ({ page, question, start, recovery, tries, end, ...steps }) => {
  // In the last case both streams fail. The assistant's one refusal meets the user's first retry,
  // so a second message and a second retry follow. The workspace uses up its five refusals by
  // itself and then shows a single notice, which is also the button.
  it.each<[keyof typeof steps, Fault[]]>([
    ['atStart', [{ path: start, ...offline }]],
    ['refusal', [{ path: start, ...refused }]],
    ['halfway', [{ path: start, after: 12 }]],
    [
      'recovering',
      [
        { path: start, after: 12, rest: 60_000 },
        { path: recovery, ...refused, times: tries },
      ],
    ],
  ])(
    '%s',
    async (when, faults) => {
      await phone.visit(page)
      await phone.top.locator('textarea').fill(question)
      // The faults must be in place before the question is sent, or the first stream would run
      // through unharmed.
      for (const fault of faults) await phone.fault(fault)
      await tap('发送')
      for (const [text, next] of steps[when]) {
        await see(text)
        // Neither the gateway's own wording nor a claim that the user stopped the answer may show
        // at any step.
        expect(await phone.top.getByText(/No message available|已停止生成/).count()).toBe(0)
        await tap(next)
      }
      await phone.top.getByRole('button', { name: end }).last().waitFor({ timeout: 40_000 })
      // A retry has to reuse the question. If it were sent as a new one, the list would hold it
      // twice.
      expect(await phone.top.locator('.question').allInnerTexts()).toEqual([question])
      expect(phone.errors).toEqual([])
    },
    120_000,
  )
})

it("an assistant's answer that is written again", async () => {
  const { top } = phone
  const path = '/chat/sse/stream'
  const ask = (text: string) =>
    top
      .getByRole('textbox')
      .fill(text)
      .then(() => tap('发送'))
  await phone.visit('/qvapp-resources/ai/robot')
  await phone.fault({ path, ...offline })
  await ask('哪些客户值得优先跟进？')
  await see('很抱歉，连接出现异常，请稍后重试。')
  await ask('哪些客户值得优先跟进？')
  await top.getByRole('button', { name: '没有帮助' }).waitFor({ timeout: 30_000 })
  const answer = top.locator('.chat-row').last()
  // Suggested questions come with a request of their own.
  await answer.getByText('看看我的客户意向分布').waitFor()
  // The text is read only once the suggestions are there; otherwise their late arrival would
  // change it and the comparison at the end would fail.
  const read = await answer.innerText()
  await phone.fault({ path, after: 12 })
  await tap('重新生成')
  await phone.page.locator('.van-toast', { hasText: '很抱歉，连接出现异常' }).waitFor()
  // The failed attempt may clear or overwrite the row for a while, but the earlier answer has to
  // come back unchanged.
  await expect.poll(() => answer.innerText()).toBe(read)
}, 120_000)
