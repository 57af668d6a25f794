import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { subAppHttp } from '@/vorenza/qv-base/http'
import { visitSavedEvent } from '../../util/routes'
import { useSaveVisit } from './useSaveVisit'
import { newVisitState } from './visitState'

vi.mock('@/platform/dialogs')
afterEach(() => vi.restoreAllMocks())

function setUp(options: Record<string, string> = {}, answers = {}) {
  const sent = answerWith(answers)
  const state = newVisitState({ pageType: 'create', phone: '13900000001', repId: '7', ...options })
  Object.assign(state, {
    saleInfo: { id: '1', isVerify: true, saleStatus: 0 },
    form: { agentName: '经纪人' },
    repInfo: {},
  })
  const host = { visit: () => ({ state, groups: [] }), askJudgement: vi.fn(() => 'report'), done: vi.fn() }
  return { sent, host, ...useSaveVisit(host) }
}

it('saves once, whatever is tapped during and after the save', async () => {
  const { toSave, sent, host } = setUp({ delta: '2' })
  await Promise.all([toSave(true), toSave(false), toSave(true)])
  await toSave(false)
  expect([sent('/transient').length, sent('/v1/visit').length]).toEqual([1, 0])
  expect(host.done.mock.calls).toEqual([[{ pagesBack: 2 }]])
})

it('stays after a lost response, and creates no second visit when the first one arrived', async () => {
  const phone = vi.fn().mockReturnValueOnce(null).mockReturnValue({ status: 1 })
  const { toSave, sent, host } = setUp({}, { '/v1/phone': phone, '/v1/visit': failsWith('-98') })
  await toSave(false)
  expect(host.done).not.toHaveBeenCalled()
  const reload = vi.fn()
  onTestFinished(events.on(visitSavedEvent, reload))
  await toSave(false)
  expect(sent('/v1/visit')).toHaveLength(1)
  expect(showToast).toHaveBeenLastCalledWith('接访单已创建，不允许重复创建')
  expect(reload).toHaveBeenCalledOnce()
})

it.each([
  ['as it was', '1', { pagesBack: 1, visitId: '5', isRefused: false }],
  ['for another consultant', '2', { pagesBack: 1 }],
])(
  'after a lost response a submit repeated %s ends with its own visit, if any',
  async (_, saleId, ending) => {
    const { toSave, sent, host } = setUp(
      {},
      {
        '/v1/phone': vi.fn().mockReturnValueOnce(null).mockReturnValue({ status: 1 }),
        '/v1/visit': failsWith('-98'),
        '/v3/visit': { data: [{ visitId: '5', phone: '13900000001', saleId: '1' }] },
      },
    )
    await toSave(false)
    host.visit().state.saleInfo.id = saleId
    await toSave(false)
    expect([sent('/v1/visit').length, host.done.mock.calls]).toEqual([1, [[ending]]])
  },
)

it.each([
  ['as it was', 1, {}],
  ['with another name', 2, { name: '林晓' }],
])('after a lost response a draft saved again %s makes %i requests', async (_, times, changes) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const phone = vi.fn().mockReturnValueOnce(null).mockReturnValue({ status: 0 })
  const { toSave, sent, host } = setUp({}, { '/v1/phone': phone, '/transient': failsWith('-98') })
  await toSave(true)
  expect(host.done).not.toHaveBeenCalled()
  vi.advanceTimersByTime(60_000)
  Object.assign(host.visit().state.form, changes)
  await toSave(true)
  expect([sent('/transient').length, host.done.mock.calls.length]).toEqual([times, 2 - times])
})

const masked = '139****0001'
it.each([
  ['another draft', true, '/transient', '13900000001'],
  ['a submit', false, '/v1/visit', '13900000001'],
  ['another draft for a masked number', true, '/transient', masked],
])('after a lost response %s continues the stored draft', async (_, isDraft, path, phone) => {
  const record = vi.fn().mockReturnValueOnce(null).mockReturnValue({ status: 0 })
  const rows = [
    { visitId: '3', phone: masked, repId: '6' },
    { visitId: '4', phone, repId: '7' },
  ]
  const { toSave, sent, host } = setUp(
    { phone },
    {
      '/v1/phone': record,
      '/hidden-number': () => ({ crmCusVisitPhoneVo: record() }),
      '/v3/visit': { data: rows },
      '/transient': vi.fn().mockImplementationOnce(failsWith('-98')),
    },
  )
  await toSave(true)
  host.visit().state.form.name = '林晓'
  await toSave(isDraft)
  expect(sent(path).at(-1)).toMatchObject({ visitId: '4', remarkName: '林晓' })
  expect(host.done).toHaveBeenCalledOnce()
})

it.each([
  ['was there before the draft', '-98', { status: 0 }],
  ['came after a refused draft', '400', null],
])('leaves alone a pending record that %s', async (_, code, before) => {
  const phone = vi.fn().mockReturnValueOnce(before).mockReturnValue({ status: 0 })
  const pending = { data: [{ visitId: '4', phone: '13900000001' }] }
  const { toSave, sent } = setUp({}, { '/v1/phone': phone, '/v3/visit': pending })
  vi.mocked(subAppHttp.POST).mockResolvedValueOnce({ code, msg: '', data: {} })
  await toSave(true)
  await toSave(false)
  expect(sent('/v1/visit')).toMatchObject([{ visitId: '' }])
})

it('sends a changed draft though the list of visits is refused', async () => {
  const phone = vi.fn().mockReturnValueOnce(null).mockReturnValue({ status: 0 })
  const transient = vi.fn().mockImplementationOnce(failsWith('-98'))
  const answers = { '/v1/phone': phone, '/v3/visit': failsWith('403'), '/transient': transient }
  const { toSave, host } = setUp({}, answers)
  await toSave(true)
  host.visit().state.form.name = '林晓'
  await toSave(true)
  expect(host.done).toHaveBeenCalledOnce()
})

it.each([
  ['the visit that was over before', 3, 3, 1],
  ['a visit that began and ended meanwhile', undefined, 3, 0],
  ['a new open visit of an earlier visitor', 3, 1, 0],
  ['its own pending record', 3, 0, 1],
])('with %s', async (_, lastVisitStatus, status, saves) => {
  const { toSave, sent, host } = setUp({}, { '/v1/phone': { status } })
  host.visit().state.lastVisitStatus = lastVisitStatus
  await toSave(false)
  expect(sent('/v1/visit')).toHaveLength(saves)
})

it.each([
  ['who can’t stand for the visit', { saleStatus: 1 }],
  ['who is not confirmed', { isVerify: false }],
])('has the desk choose in place of a consultant %s', async (_, saleInfo) => {
  const { toSave, sent, host } = setUp()
  Object.assign(host.visit().state.saleInfo, saleInfo)
  await toSave(false)
  expect([sent('/v1/visit'), vi.mocked(showToast).mock.lastCall]).toEqual([[], ['请选择置业顾问']])
  await toSave(true)
  expect(sent('/transient')).toMatchObject([{ saleId: '' }])
})

it('asks for the judgement first, and sends it', async () => {
  const { toSave, busy, sent, host } = setUp({ ruleJudgment: '1' }, { '/v1/visit': { visitId: '5' } })
  await toSave(false)
  expect(host.askJudgement).toHaveBeenCalledOnce()
  expect(busy.value).toBe(false)
  await toSave(false, { type: 'invalid', input: '' })
  expect(sent('/v1/visit')).toMatchObject([{ ifEffective: 0, effectiveReason: '', remarkName: '客户0001' }])
  expect(host.done).toHaveBeenCalledWith({ pagesBack: 1, visitId: '5', isRefused: true })
})

const match = { phone: '139****0001', sameHiddenPhoneMatch: 'true' }
it.each([
  ['a draft with a whole number', true, {}, [undefined, '7', undefined]],
  ['a draft with a masked number', true, { phone: match.phone }, ['7', '7', '经纪人']],
  ['a draft of a hidden match', true, match, [undefined, '7', '经纪人']],
  ['a submit of a hidden match', false, match, ['7', undefined, '经纪人']],
])('carries the report in %s', async (_, isDraft, options, expected) => {
  const { toSave, sent } = setUp(options)
  await toSave(isDraft)
  const [{ repId, tempRepId, agentName }] = sent(isDraft ? '/transient' : '/v1/visit')
  expect([repId, tempRepId, agentName]).toEqual(expected)
})
