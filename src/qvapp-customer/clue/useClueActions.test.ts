import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import type { ClueRecord } from './api'
import { useClueActions } from './useClueActions'

const record = 'POST /customer/follow/phone-record'
const onChanged = vi.fn()
const dial = vi.fn()
const requestConfirm = vi.fn()
let backend: ReturnType<typeof useBackend>
let shown: string[]
let putBack: () => void

beforeEach(() => {
  // This also drops answers set by `mockResolvedValue`, so `requestConfirm` gives undefined, which
  // counts as a no, until a test sets it.
  vi.resetAllMocks()
  shown = []
  backend = useBackend()
  putBack = standIn('apps', { dial })
})
afterEach(() => {
  putBack()
  backend.end()
})
/**
 * The dialog only notes the number; nothing is dialled until a test calls the confirm handler
 * itself.
 */
const actions = () =>
  useClueActions({ onChanged, requestConfirm, callDialog: { open: ({ phone }) => shown.push(phone) } })
const clue = (fields: Partial<ClueRecord>): ClueRecord => ({ id: '1', ...fields })

it('a call is recorded once it has begun', async () => {
  const { handleCall, handleCallConfirm, handleCallCancel } = actions()
  handleCall(clue({ cluePhone: ' 9123 4567 ', internationalAreaCode: '852' }))
  await handleCallConfirm()
  // The first confirm has taken the pending call away, so this one neither dials nor records.
  await handleCallConfirm()
  // The dialog shows exactly what is dialled: spaces gone and area code 852 in front.
  expect([shown, dial.mock.calls]).toEqual([['+85291234567'], [['+85291234567']]])
  expect(backend.requests.map(({ data }) => data)).toEqual([{ clueId: '1' }])
  expect(onChanged).toHaveBeenCalledOnce()

  handleCall(clue({ cluePhone: '13812346620' }))
  handleCallCancel()
  await handleCallConfirm()
  // A cancelled call leaves nothing to confirm. A dial that fails gives one toast and no record,
  // so the request count stays at 1.
  dial.mockRejectedValueOnce(new Error())
  handleCall(clue({ cluePhone: '13812346620' }))
  await handleCallConfirm()
  expect(backend.toasts).toEqual(['拨号失败'])
  expect(backend.requests).toHaveLength(1)

  // A 500 without a message falls back to the action's own text and is no refusal, so `onChanged`
  // keeps its single call from the first record.
  backend.answers[record] = { code: '500' }
  handleCall(clue({ cluePhone: '13812346620' }))
  await handleCallConfirm()
  expect(backend.toasts.at(-1)).toBe('电话跟进记录创建失败')
  expect(onChanged).toHaveBeenCalledOnce()

  // A 400 counts as a refusal: the clue may have changed hands, so the page is told although
  // nothing was recorded.
  backend.answers[record] = { code: '400', msg: '已分配' }
  handleCall(clue({ cluePhone: '13812346620' }))
  await handleCallConfirm()
  expect(onChanged).toHaveBeenCalledTimes(2)
})

it('records calls that were made without a network once there is one', async () => {
  let type = 'none'
  onTestFinished(standIn('system', { networkType: async () => type as 'none' }))
  const { handleCall, handleCallConfirm } = actions()
  // Both calls start without waiting for a record. Each confirm must take its own clue out of the
  // pending slot before the next `handleCall` fills it again.
  const recorded = ['1', '2'].map(id => {
    handleCall(clue({ id, cluePhone: '13812346620' }))
    return handleCallConfirm()
  })
  await vi.waitFor(() => expect(dial).toHaveBeenCalledTimes(2))
  // One more turn of the event loop gives a record sent too early the chance to show up.
  await new Promise(done => setTimeout(done))
  expect(backend.requests).toEqual([])
  // The type changes before the event, so that whatever the event wakes finds a network.
  type = 'wifi'
  dispatchEvent(new Event('online'))
  await Promise.all(recorded)
  expect([backend.requests.length, onChanged.mock.calls]).toEqual([2, [['1'], ['2']]])
})

it.each([
  ['', '线索手机号为空'],
  ['V8A-1', '虚拟手机号不支持拨打'],
  ['20123456789012345', '虚拟手机号不支持拨打'],
  ['138****6620', '号码不完整，无法拨打'],
])('"%s" is not called', (cluePhone, reason) => {
  actions().handleCall(clue({ cluePhone }))
  expect([backend.toasts, shown]).toEqual([[reason], []])
})

// Status 0 is the invalid one: it asks to cancel and sends 1. Status 2 asks to set invalid and
// sends 0.
it.each([
  [0, 'cancelInvalid', 1, '已取消无效'],
  [2, 'invalid', 0, '已置为无效'],
])('status %i: asks by %s and sends %i', async (status, type, sent, done) => {
  const item = clue({ status })
  const { handleInvalid } = actions()
  await handleInvalid(item)
  expect(backend.requests).toEqual([])
  requestConfirm.mockResolvedValue(true)
  await handleInvalid(item)
  expect(requestConfirm).toHaveBeenLastCalledWith({ type, item })
  expect(backend.requests[0].data).toEqual({ clueId: '1', status: sent })
  expect(backend.toasts).toEqual([done])
  // On a refusal the server's message replaces the standard one. `onChanged` then stands at 2: one
  // success and one refusal.
  backend.answers['POST /customer/clue/status'] = { code: '400', msg: '已分配' }
  await handleInvalid(item)
  expect(backend.toasts.at(-1)).toBe('已分配')
  expect(onChanged).toHaveBeenCalledTimes(2)
})

it('takes no second conversion while the first one is on its way', async () => {
  let answer = () => {}
  backend.answers['POST /customer/clue/convert-customer'] = () =>
    new Promise(done => (answer = () => done({})))
  requestConfirm.mockResolvedValue(true)
  const converted = actions().handleConvert(clue({ status: 2 }))
  // `answer` does nothing until the request has come in and put its resolver there, so the test
  // must wait before calling it.
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  expect(backend.isLoading()).toBe(true)
  answer()
  await converted
  expect([backend.isLoading(), backend.toasts]).toEqual([false, ['转化成功']])
})
