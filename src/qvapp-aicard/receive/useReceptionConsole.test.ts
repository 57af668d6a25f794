import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import type { PromptOptions } from './promptOptions'
import { useReceptionConsole } from './useReceptionConsole'

const visit = '/ai-voice/app/virtually/visit'
const status = `GET ${visit}/status`
const running = `GET ${visit}/running`
const check = `GET ${visit}/start/reception/check`
const start = `POST ${visit}/virtually-visit/start`
const arrival = 'GET /vorane-audio/app/virtually/visit/virtually-visit-detail:range-of'
let backend: ReturnType<typeof useBackend>
let page: EffectScope

beforeEach(() => {
  page = effectScope()
  backend = useBackend({
    [status]: { data: { type: 'open_audio' } },
    [running]: { data: { id: '8', mateVisitId: '6', startVisitTime: '2025-03-01 10:00:00' } },
    'GET /ai-voice/sysConfig': { data: { visitSource: 1 } },
  })
})
afterEach(() => {
  page.stop()
  backend.end()
})

async function open(cusId = '') {
  const prompts: PromptOptions[] = []
  const shown = { prompt: false }
  const openTodos = vi.fn()
  const reception = page.run(() =>
    useReceptionConsole({
      openMsgConfirm: options => (shown.prompt = prompts.push(options) > 0),
      closeMsgConfirm: () => (shown.prompt = false),
      openTodos,
      onChanged() {},
    }),
  )!
  reception.state.cusId = cusId
  await reception.refresh()
  return { ...reception, prompts, shown, openTodos }
}
const sent = (request: string) =>
  backend.requests.filter(({ method, path }) => `${method} ${path.split('?')[0]}` === request)

it.each([status, running])('keeps the running reception, without a toast, when %s is lost', async request => {
  const { state, refresh } = await open()
  backend.answers[request] = new Error('offline')
  await refresh()
  expect(state).toMatchObject({ deviceStatus: 'open_audio', current: { id: '8' }, isStale: true })
  expect(backend.toasts).toEqual([])
})

it.each([
  [new Error('offline'), 'no_support'],
  [{ data: { type: 'unbind' } }, 'unbind'],
])('holds no reception when the first badge state is %o', async (answer, deviceStatus) => {
  backend.answers[status] = answer
  expect((await open()).state).toMatchObject({
    deviceStatus,
    current: undefined,
    isLoadingCurrentReceive: false,
  })
})

it('does not open the finish confirmation again, and asks for an arrival once', async () => {
  const { dialog, refresh } = await open()
  expect(dialog.value).toBe('finish')
  dialog.value = undefined
  await refresh()
  expect(dialog.value).toBeUndefined()
  expect(sent(arrival)).toHaveLength(1)
})

it('switches to an arrived customer', async () => {
  backend.answers[arrival] = { data: { customer: { id: '21' } } }
  const { dialog, receiveArrival } = await open()
  expect(dialog.value).toBe('arrival')
  await receiveArrival()
  expect(sent(start)[0].data).toMatchObject({ hasCloseLast: true, hasCreateVisit: false, customerId: '21' })
})

it.each([
  [false, { hasCreateVisit: false, hasCloseLast: true }],
  [true, { hasCreateVisit: true, hasCloseLast: true, customerId: '21', level2Type: ['reception'] }],
])('switches to another customer, with a visitor order: %s', async (withOrder, request) => {
  backend.answers[check] = { data: { hasReceptionOther: true } }
  backend.answers[running] = { data: { id: '8', customerInfo: { name: '林晓' } } }
  const { prompts, handleActionClick, dialog } = await open('21')
  expect(prompts[0].note).toBe('正在接待：林晓')
  await (withOrder ? prompts[0].onConfirm!(['reception']) : prompts[0].onCancel!())
  await handleActionClick()
  expect(sent(start).map(({ data }) => data)).toEqual([request])
  expect([prompts.length, dialog.value, sent(arrival)]).toEqual([1, 'finish', []])
})

it('shows what runs when the server refuses the customer it was opened for, and says so once', async () => {
  backend.answers[check] = { code: '500', msg: '该客户不在当前项目' }
  const { state, dialog, refresh, handleActionClick } = await open('21')
  await refresh()
  expect(state).toMatchObject({ deviceStatus: 'open_audio', current: { id: '8' }, isStale: false })
  expect([dialog.value, backend.toasts]).toEqual([undefined, ['该客户不在当前项目']])
  await handleActionClick()
  expect(dialog.value).toBe('finish')
})

it('shows a recording that was started from a customer but belongs to none', async () => {
  backend.answers[check] = { data: {} }
  backend.answers[running] = ({ data }) =>
    sent(start).length && !data.customerId ? { data: { id: '8' } } : { data: null }
  const { prompts, state } = await open('21')
  await prompts[0].onCancel!()
  expect(state.current).toMatchObject({ id: '8' })
})

it('ends what runs although a switch to another customer was offered, who can be received next', async () => {
  backend.answers[check] = { data: { hasReceptionOther: true } }
  const { prompts, handleActionClick, dialog, doFinishReceive } = await open('21')
  await handleActionClick()
  expect([prompts.length, dialog.value]).toEqual([1, 'finish'])
  backend.answers[running] = {}
  await doFinishReceive()
  await handleActionClick()
  await prompts[1].onConfirm!([])
  expect(sent(start)[0].data).toMatchObject({ hasCreateVisit: true, hasCloseLast: false, customerId: '21' })
})

it('offers a visitor order at the end, and then to receive the customer it was opened for', async () => {
  backend.answers['GET /ai-voice/sysConfig'] = { data: { visitSource: 2 } }
  backend.answers[check] = { data: { hasReceptionOther: true } }
  backend.answers[running] = { data: { id: '8', mateVisitId: '0' } }
  const { prompts, handleActionClick } = await open('21')
  await handleActionClick()
  backend.answers[running] = {}
  await prompts[1].onCancel!()
  await handleActionClick()
  expect(prompts.slice(1).map(({ rightText }) => rightText)).toEqual([
    '结束录音并创建来访单',
    '开始并创建来访单',
  ])
})

it('offers the switch again while the server still holds a reception that was ended by hand', async () => {
  backend.answers[check] = { data: { hasReceptionOther: true } }
  backend.answers[running] = { data: { id: '8', manualEndStatus: 1 } }
  const { prompts, handleActionClick } = await open('21')
  await handleActionClick()
  await prompts[1].onCancel!()
  expect(sent(start)[0].data).toMatchObject({ hasCloseLast: true })
})

it('no longer offers to receive a customer once a reception has begun by itself', async () => {
  const begun = backend.answers[running]
  backend.answers[running] = {}
  backend.answers[check] = { data: {} }
  const { prompts, refresh, handleActionClick, doFinishReceive } = await open('21')
  backend.answers[running] = begun
  await refresh()
  backend.answers[running] = {}
  await doFinishReceive()
  await handleActionClick()
  expect([prompts.length, sent(start).map(({ data }) => data)]).toEqual([
    1,
    [{ hasCreateVisit: false, hasCloseLast: false }],
  ])
})

it('starts once on a double tap, and does not ask to end what it has just started', async () => {
  const started = backend.answers[running]
  backend.answers[running] = {}
  const { handleActionClick, dialog, state } = await open()
  backend.answers[running] = started
  await Promise.all([handleActionClick(), handleActionClick()])
  expect([sent(start).length, state.current?.id, dialog.value]).toEqual([1, '8', undefined])
})

it.each([
  ['after', false],
  ['before', true],
])('ends the reception that is seen %s its start got no answer', async (_, isSeenBefore) => {
  const started = backend.answers[running]
  backend.answers[running] = {}
  backend.answers[check] = { data: {} }
  const { prompts, handleActionClick, dialog, refresh } = await open('21')
  backend.answers[start] = async () => {
    backend.answers[running] = started
    if (isSeenBefore) await refresh()
    return new Error('lost')
  }
  await prompts[0].onConfirm!(['reception'])
  await handleActionClick()
  expect([prompts.length, dialog.value, sent(start).length]).toEqual([1, 'finish', 1])
})

it.each([
  ['has ended by itself', null],
  ['the next one has followed', { id: '9', mateVisitId: '7' }],
])('no longer asks to end a reception that %s', async (_, data) => {
  const { dialog, refresh } = await open()
  expect(dialog.value).toBe('finish')
  backend.answers[running] = { data }
  await refresh()
  expect(dialog.value).toBeUndefined()
})

it.each([
  ['end a reception once the next one has followed', '', { id: '8' }, { id: '9' }],
  ['start a reception once one has begun by itself', '21', null, { id: '8' }],
])('withdraws the prompt to %s', async (_, cusId, before, after) => {
  backend.answers['GET /ai-voice/sysConfig'] = { data: { visitSource: 2 } }
  backend.answers[check] = { data: {} }
  backend.answers[running] = { data: before }
  const { shown, refresh } = await open(cusId)
  await refresh()
  expect(shown.prompt).toBe(true)
  backend.answers[running] = { data: after }
  await refresh()
  expect(shown.prompt).toBe(false)
})

it('keeps the manual end popup after a refusal, and says why', async () => {
  backend.answers['GET /ai-voice/sysConfig'] = { data: { audioModel: 3, recordEnableMode: 2 } }
  backend.answers[`PUT ${visit}/manual-end`] = { code: '500', msg: '工牌未响应' }
  const { confirmManualEndReceive, dialog } = await open()
  await confirmManualEndReceive()
  expect([dialog.value, backend.toasts]).toEqual(['manualEnd', ['工牌未响应']])
})

it('opens the to-dos of the reception that has just ended', async () => {
  backend.answers[`${arrival}-all`] = { data: { popupType: 'RECEPTION_BY_OTHERS', virtuallyVisitId: '8' } }
  const { doFinishReceive, openTodos } = await open()
  backend.answers[running] = {}
  await doFinishReceive()
  await vi.waitFor(() => expect(openTodos).toHaveBeenCalledWith('8'))
  expect(sent(`${arrival}-all`)[0].data).toEqual({ id: '8' })
})
