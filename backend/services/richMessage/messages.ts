/*
 * Answers for a project's two kinds of messages: those that follow a customer's visit and those
 * sent by interception tasks. Every handler works on the account kept for the session's project,
 * and changes to the rule or the tasks require a manager. Follow-up messages are stored rows,
 * while task messages are worked out by flowOf on each request, so a task's result appears by
 * itself once its cancel window has passed.
 */
import type { InterceptionTask, MessageAccountStat } from '../../../src/api/super-info-api'
import { htmlResponse } from '#backend/assets/webPages'
import { type Call, applyEdit, defineService, paged, refuse } from '#backend/server/service'
import { stamp } from '#backend/world/time'
import { requireCustomer } from '../customer/customers'
import { accountOf, flowOf, hasRun, messageTo } from './messageStore'

const account = ({ session }: Call) => accountOf(session.estateId)
function managedAccount(call: Call) {
  if (!call.world.people.manages(call.user, call.session.estateId)) refuse('403', '仅项目管理人员可以操作')
  return account(call)
}
/**
 * The type comes from the request body unless the caller sets it, as the statistics do to count
 * both types.
 */
const flow = (call: Call, type = call.body.operationType) =>
  account(call).tasks.flatMap(task => flowOf(task, type))

/**
 * A filter that was not sent falls back to the row's own value or to an empty start, and so lets
 * the row through. Times are compared as text.
 */
const matches = ({ body }: Call, time = '', status = '') =>
  time >= (body.startTime ?? '') && time <= (body.endTime ?? time) && status === (body.sendStatus ?? status)

/**
 * The status shown is derived and the stored one stays IN_PROGRESS, which means no timer has to
 * update it. Until the task has run both counts are 0.
 */
const taskRow = (task: InterceptionTask): InterceptionTask => ({
  ...task,
  sendStatus: hasRun(task) ? 'SUCCESS' : task.sendStatus,
  sendSuccessNum: flowOf(task).filter(row => row.sendStatus === 'SUCCESS').length,
  keepFundsNum: flowOf(task, 'KEEP_FUNDS').length,
})

const contentPage = `<!doctype html><html lang="zh-CN"><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1"><title>感谢到访</title>
<body style="margin:0;font:15px/1.8 sans-serif;color:#3f4753;background:#fff">
<header style="padding:56px 20px 24px;color:#fff;background:linear-gradient(135deg,#1d2541,#0c5eff)">
<h1 style="margin:0;font-size:24px">感谢您今天的到访</h1>为您整理了最关心的房源信息</header>
<main style="padding:8px 20px"><h3>您关注的户型</h3><p>建面约 89㎡ 两房，南向双开间，全明户型，得房率约 82%。</p>
<h3>周边配套</h3><p>步行约 600 米到地铁口，九年一贯制学校与邻里商业均在一公里内。</p>
<h3>本周礼遇</h3><p>周日前再次到访，可优先选房。期待与您再见。</p></main></body></html>`

export default defineService({
  'GET /marketing/message/account/stat': (call): MessageAccountStat => {
    const [followed, intercepted] = [account(call).messages.length, flow(call, 'SEND_MESSAGE').length]
    return {
      totalStatDTO: { totalMessageNum: followed + intercepted },
      departureFollowStatDTO: { totalMessageNum: followed },
      competitorsInterceptStatDTO: {
        totalMessageNum: intercepted,
        keepFundsNum: flow(call, 'KEEP_FUNDS').length,
      },
    }
  },
  'GET /marketing/departure/follow/rule/config': call => account(call).rule,
  'POST /marketing/departure/follow/save': call => {
    const account = managedAccount(call)
    // A project without a rule gets one that is switched off before the edit is applied to it.
    account.rule ??= { followId: `38${call.session.estateId}`, hasOpen: 0, hasAutomatic: 0 }
    applyEdit(account.rule, call.body)
  },
  'POST /marketing/departure/follow/message/page': call => {
    const rows = account(call).messages.filter(
      row =>
        matches(call, row.sendTime, row.sendStatus) &&
        [row.customerName, row.customerPhone].some(text => text?.includes(call.body.key ?? '')),
    )
    return paged(rows, call.body)
  },
  'GET /marketing/out/content/:contentId': () => htmlResponse(contentPage),
  'POST /marketing/departure/follow/content/send/message': call => {
    const { contentId, customerPhone } = call.body
    const offers = (todo: { params: string }) => JSON.parse(todo.params || '{}').contentId === contentId
    const owner = call.world.customers
      .ofEstate(call.session.estateId)
      .find(one => contentId && one.todos.some(offers))
    const customer = requireCustomer(call, owner?.vorId ?? refuse('400', '短信内容不存在'))
    const todo = customer.todos.find(offers)!
    if (todo.status !== 0) refuse('400', '该短信已处理，请勿重复发送')
    todo.status = 1
    // The spread comes first so that the content id and phone from the request replace those
    // messageTo fills in.
    account(call).messages.unshift({ ...messageTo(customer, stamp()), contentId, customerPhone })
  },

  'POST /marketing/competitors/intercept/task/page': call =>
    paged(account(call).tasks.map(taskRow), call.body),
  'POST /marketing/competitors/intercept/task/save': call => {
    const { tasks } = managedAccount(call)
    // Cancelling only marks a task and never removes it, so the length gives an unused number:
    // after the four sample tasks the next id ends in 5. The new task goes to the front of the
    // list.
    tasks.unshift({
      id: `37${call.session.estateId}${tasks.length + 1}`,
      propertyName: call.body.propertyName,
      sendNum: Number(call.body.sendNum),
      createTime: stamp(),
      sendStatus: 'IN_PROGRESS',
    })
  },
  'DELETE /marketing/competitors/intercept/task/:taskId': call => {
    const task =
      managedAccount(call).tasks.find(({ id }) => id === call.params.taskId) ?? refuse('404', '任务不存在')
    // Cancelling is possible for five minutes after creation. After that flowOf already shows the
    // messages.
    if (hasRun(task)) refuse('400', '任务已开始发送，无法取消')
    task.sendStatus = 'CANCELLED'
  },
  'POST /marketing/competitors/intercept/flow/property/page': call =>
    paged(
      [...new Set(flow(call).map(row => row.propertyName))].map(propertyName => ({ propertyName })),
      call.body,
    ),
  'POST /marketing/competitors/intercept/flow/page': call => {
    const { propertyName, customerPhone = '' } = call.body
    // A property that was not sent is compared with itself, and an empty phone is contained in
    // every number, so both filters are optional.
    const rows = flow(call).filter(
      row =>
        matches(call, row.createTime, row.sendStatus) &&
        row.propertyName === (propertyName ?? row.propertyName) &&
        row.customerPhone!.includes(customerPhone),
    )
    return paged(rows, call.body)
  },
})
