/*
 * Plays through handing a customer to another salesperson: the right is checked, the customer
 * sent, the running review ended and the page left. Time is faked, so the pause before leaving can
 * be measured and requests can be answered late or out of order. The last table checks separately
 * how the project's members are grouped.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { events } from '@/platform/events'
import { useBackend } from '@/qv-base/testing/backend'
import { normalizeProjectMemberGroups } from './projectMembers'
import { openDetail } from './testing'
import { useRedistribute } from './useRedistribute'

const permission = 'GET /customer/sevc/1/redistribute-permission'
const send = 'POST /customer/sevc/update-batch'
const finishReview = vi.fn()
const leave = vi.fn()
let backend: ReturnType<typeof useBackend>
let page: ReturnType<typeof openDetail>
let redistribute: ReturnType<typeof useRedistribute>

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  finishReview.mockResolvedValue(true)
  backend = useBackend({ [permission]: { data: { canRedistribute: true } } })
  page = openDetail('', detail => {
    redistribute = useRedistribute()
    // The star stands for every permission code, so the server's answer alone decides in most of
    // these cases.
    Object.assign(detail, { vorId: '1', permissionCodes: ['*'] })
    detail.offer({
      finishRunningPankeSessionForRedistribute: finishReview,
      navigateBackFromCustomerDetail: leave,
    })
  })
  // Confirming happens inside the open popup, so the tests start with it shown.
  redistribute.popup.visible = true
})
afterEach(() => {
  page.close()
  backend.end()
  vi.useRealTimers()
})
/**
 * With 0 no time passes, but steps that merely wait for promises can finish.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

it('gives the customer away, ends the review, and leaves', async () => {
  const heard = vi.fn()
  const stop = events.on('QV_APP_CUSTOMER_UPDATE_CUSTOMER_LIST', heard)
  // Two confirmations in the same moment act as a double tap, of which one request may result.
  const twice = [redistribute.confirmRedistributeCustomer, redistribute.confirmRedistributeCustomer]
  void twice.map(confirm => confirm({ id: '9013' }))
  await settle()
  expect(backend.requests.filter(({ method }) => method === 'POST').map(({ data }) => data)).toEqual([
    { userId: '9013', vorIds: ['1'], source: 'APP' },
  ])
  expect(heard.mock.calls).toEqual([[{ action: 'refresh', id: '1' }]])
  // One millisecond short of the 500 for which the success message stays readable.
  await settle(499)
  expect(leave).not.toHaveBeenCalled()
  await settle(1)
  expect([leave.mock.calls.length, redistribute.popup.visible]).toEqual([1, false])
  stop()
})

// The pair of flags says whether the popup stays open and whether handing over is still offered. A
// refusal keeps both, so another receiver can be chosen; a lost right ends both; an unsent review
// closes the popup but keeps the offer.
it.each([
  ['the right is gone', { [permission]: { data: {} } }, true, [false, false], '当前无权重分配该客户'],
  ['it is refused', { [send]: { code: '400', msg: '接收人已离职' } }, true, [true, true], '接收人已离职'],
  ['the review was not sent', {}, false, [false, true], '客户已分配，盘客未提交，请重试提交'],
])('stays when %s', async (_, answers, isFinished, [isOpen, isOffered], toast) => {
  Object.assign(backend.answers, answers)
  page.detail.canRedistribute = true
  finishReview.mockResolvedValue(isFinished)
  void redistribute.confirmRedistributeCustomer({ id: '9013' })
  // Twice the pause, so that a wrongly planned departure would have happened by now.
  await settle(1000)
  expect([redistribute.popup.visible, backend.toasts.at(-1), leave.mock.calls]).toEqual([isOpen, toast, []])
  expect(page.detail.canRedistribute).toBe(isOffered)
})

it('goes on when the user comes back to the app while the right is checked', async () => {
  // Two checks are pending at once, one from confirming and one from the return to the page, so
  // both resolvers are collected.
  const answers: ((answer: object) => void)[] = []
  backend.answers[permission] = () => new Promise(resolve => answers.push(resolve))
  void redistribute.confirmRedistributeCustomer({ id: '9013' })
  await settle()
  void page.detail.shown.trigger(true)
  await settle()
  answers.forEach(answer => answer({ data: { canRedistribute: true } }))
  await settle(500)
  expect([backend.paths().at(-1), backend.toasts, leave.mock.calls.length]).toEqual([send, ['分配成功'], 1])
})

it.each([
  ['before the answer', 100],
  ['while the success can be read', 300],
])('leaves also when the popup was closed %s', async (_, closedAt) => {
  // The answer comes after 200 ms and the pause ends at 700. Closing at 100 therefore falls into
  // the request, and closing at 300 into the pause.
  backend.answers[send] = () => new Promise(resolve => setTimeout(() => resolve({}), 200))
  void redistribute.confirmRedistributeCustomer({ id: '9013' })
  await settle(closedAt)
  redistribute.popup.visible = false
  await settle(1000)
  expect(leave).toHaveBeenCalledOnce()
})

it('asks only for who may share, and drops a late answer', async () => {
  const { detail } = page
  let answer = (_: object) => {}
  backend.answers[permission] = () => new Promise(resolve => (answer = resolve))
  void detail.opened.trigger()
  await settle()
  // Keeps the first resolver so that the older check can be answered after the newer one, whose
  // refusal has to stand.
  const late = answer
  backend.answers[permission] = { data: { canRedistribute: false } }
  void detail.opened.trigger()
  await settle()
  late({ data: { canRedistribute: true } })
  await settle()
  expect(detail.canRedistribute).toBe(false)

  const asked = backend.requests.length
  // Without the permission code the offer is refused on the phone already, and the server must not
  // be asked.
  detail.permissionCodes = []
  void detail.opened.trigger()
  await settle()
  expect(backend.requests).toHaveLength(asked)
})

// A role without people disappears, and one without a name gets a label. A flat list becomes a
// single group even when it is empty, whereas an answer that is no list gives no group.
it.each<[string, unknown, [string, number][]]>([
  [
    'roles',
    [
      { roleName: '', userInfo: [{}] },
      { roleName: '顾问', userInfo: [] },
    ],
    [['未分配角色', 1]],
  ],
  ['people', [{ id: '1' }, { id: '2' }], [['全部', 2]]],
  ['nobody', [], [['全部', 0]]],
  ['something else', { content: [] }, []],
])('groups the project’s members when the server lists %s', (_, answer, groups) => {
  expect(normalizeProjectMemberGroups(answer).map(one => [one.teamName, one.children.length])).toEqual(groups)
})
