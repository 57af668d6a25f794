/*
 * Runs `useSaveVisit` against a faked server and a host whose callbacks are spies, then counts
 * requests, stored visits and calls of `done`. Many of the tests let the first request fail,
 * either before or after the server has stored the visit, and check that a further tap neither
 * loses the visit nor stores it twice. The rest cover an existing phone record, the choice of
 * consultant, the judgement and the agent report in the record sent.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import type { VisitListItem } from '@/qvapp-vrz/util/api/visitRecords'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { visitSavedEvent } from '../../util/routes'
import { useSaveVisit } from './useSaveVisit'
import type { VisitRecord } from './visitRecord'
import { newVisitState } from './visitState'

vi.mock('@/platform/dialogs')
afterEach(() => vi.restoreAllMocks())

/**
 * The consultant stands for the visit by default, so a submit gets past that check. `host.visit()`
 * hands out the same `state` each time, which lets a test change the form between two taps.
 */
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

// The first tap is a draft, so one request goes to the draft path and the submits tapped beside it
// and after it send nothing. `delta` 2 comes back as two pages.
it('saves once, whatever is tapped during and after the save', async () => {
  const { toSave, sent, host } = setUp({ delta: '2' })
  await Promise.all([toSave(true), toSave(false), toSave(true)])
  await toSave(false)
  expect([sent('/transient').length, sent('/v1/visit').length]).toEqual([1, 0])
  expect(host.done.mock.calls).toEqual([[{ pagesBack: 2 }]])
})

// The phone has no record at the first tap and an open visit at the second. That makes the second
// submit count as taken, so it ends in the refusal instead of another request.
it('stays after a lost response, and creates no second visit when the first one arrived', async () => {
  const phone = vi.fn().mockReturnValueOnce(null).mockReturnValue({ status: 1 })
  const { toSave, sent, host } = setUp({}, { '/v1/phone': phone, '/v1/visit': failsWith('-98') })
  await toSave(false)
  expect(host.done).not.toHaveBeenCalled()
  const reload = vi.fn()
  // `events.on` returns its own unsubscribe function, which has to run at the end or the listener
  // would outlive this test.
  onTestFinished(events.on(visitSavedEvent, reload))
  await toSave(false)
  expect(sent('/v1/visit')).toHaveLength(1)
  expect(showToast).toHaveBeenLastCalledWith('接访单已创建，不允许重复创建')
  expect(reload).toHaveBeenCalledOnce()
})

const masked = '139****0001'
const earlier = { visitId: '3', phone: '13900000001', phones: null, saleId: '1', status: 3 }

/** A server where the first attempt at a visit gets no answer, whether it was stored or not. */
function desk(isStored: boolean, rows: object[], phone = earlier.phone) {
  const visits = [...rows]
  // Each path gets its own count of attempts. The first attempt fails in any case and leaves a row
  // only with `isStored`; later ones leave a row and answer with id 5. A record that already has a
  // `visitId` adds no row.
  const store = (status: number) => {
    let attempts = 0
    return ({ saleId, visitId }: VisitRecord) => {
      if (visitId) return { visitId }
      if (isStored || attempts) visits.push({ visitId: '5', repId: '7', phone, phones: null, saleId, status })
      return attempts++ ? { visitId: '5' } : failsWith('-98')()
    }
  }
  // Read at the time of the request, so a visit stored by a failed attempt is what the next phone
  // lookup finds.
  const last = () => visits.at(-1) ?? null
  return {
    visits,
    answers: {
      '/v1/phone': last,
      '/hidden-number': () => ({ crmCusVisitPhoneVo: last() }),
      '/v3/visit': ({ status }: { status: string[] }) => ({
        data: visits.filter(one => status.includes(String((one as VisitListItem).status))),
      }),
      '/v1/visit': store(1),
      '/transient': store(0),
    },
  }
}

// A submit that never arrived takes two taps and two requests. One that was stored is found in the
// list after the failure, so the first tap already finishes with id 5. Either way two visits
// remain: the earlier one and the new one.
it.each([
  ['never arrived', false, 2],
  ['lost its answer', true, 1],
])("stores a returning visitor's visit once when its submit %s", async (_, isStored, taps) => {
  const { visits, answers } = desk(isStored, [earlier])
  const { toSave, sent, host } = setUp({}, answers)
  host.visit().state.lastVisitStatus = 3
  for (let tap = 1; tap <= taps; tap++) {
    expect(host.done).not.toHaveBeenCalled()
    await toSave(false)
  }
  expect([visits.length, sent('/v1/visit').length]).toEqual([2, taps])
  expect(showToast).toHaveBeenLastCalledWith('保存成功')
  expect(host.done.mock.calls).toEqual([[{ pagesBack: 1, visitId: '5', isRefused: false }]])
})

// The list loads once before the draft and fails the second time, so the first tap can't tell
// whether the draft was stored. The next tap finds visit 5, which was not in the first list, and
// updates it with the new name. Visit 4 was there before and is left alone.
it.each([
  ['another draft', true, '/transient', earlier.phone],
  ['a submit', false, '/v1/visit', earlier.phone],
  ['another draft for a masked number', true, '/transient', masked],
])('continues a draft that was stored without an answer with %s', async (_, isDraft, path, phone) => {
  const { visits, answers } = desk(true, [{ visitId: '4', phone: masked, repId: '6', status: 0 }], phone)
  const list = vi
    .fn<(query: { status: string[] }) => unknown>(answers['/v3/visit'])
    .mockImplementationOnce(answers['/v3/visit'])
  list.mockImplementationOnce(failsWith('-98'))
  const { toSave, sent, host } = setUp({ phone }, { ...answers, '/v3/visit': list })
  await toSave(true)
  expect(host.done).not.toHaveBeenCalled()
  host.visit().state.form.name = '林晓'
  await toSave(isDraft)
  expect(sent(path).at(-1)).toMatchObject({ visitId: '5', remarkName: '林晓' })
  expect([visits.length, host.done.mock.calls.length]).toEqual([2, 1])
})

// By the second tap the phone has an open visit, the one that the first tap stored. The corrected
// record is therefore sent with id 5, and a refusal of it ends in the message that the visit
// exists, not in an error.
it.each([
  ['stores the correction', null, '保存成功'],
  ['says that the visit exists where the server takes none', '400', '接访单已创建，不允许重复创建'],
])('%s of a submit that was stored without an answer', async (_, refusal, expected) => {
  const { visits, answers } = desk(true, [])
  const list = vi.fn<(query: { status: string[] }) => unknown>(answers['/v3/visit'])
  list.mockReturnValueOnce({ data: [] }).mockImplementationOnce(failsWith('-98'))
  // Only an update is refused, so the first submit is still stored by the desk.
  const store = (record: VisitRecord) =>
    record.visitId && refusal ? failsWith(refusal)() : answers['/v1/visit'](record)
  const { toSave, sent, host } = setUp({}, { ...answers, '/v3/visit': list, '/v1/visit': store })
  await toSave(false)
  expect(host.done).not.toHaveBeenCalled()
  host.visit().state.form.name = '林晓'
  await toSave(false)
  expect(sent('/v1/visit').at(-1)).toMatchObject({ visitId: '5', remarkName: '林晓' })
  expect(showToast).toHaveBeenLastCalledWith(expected)
  expect([visits.length, host.done.mock.calls.length]).toEqual([1, 1])
})

// Visit 3 is an open draft for the same consultant, but it was listed before the first attempt.
// Taking it for the lost draft would overwrite it, so both requests go out without an id.
it('sends a draft again that never arrived, beside an older one', async () => {
  const { visits, answers } = desk(false, [{ ...earlier, status: 0 }])
  const { toSave, sent, host } = setUp({}, answers)
  await toSave(true)
  await toSave(true)
  expect(sent('/transient')).toMatchObject([{ visitId: '' }, { visitId: '' }])
  expect([visits.length, host.done.mock.calls.length]).toEqual([2, 1])
})

// The columns are the last status when the form opened, the status found on saving, and the number
// of submits expected. With 3 and 3 both visits are closed, so a new one may be stored; with no
// earlier status, a closed one blocks it. Status 0 does not block.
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

// Both cases leave `saleId` empty in the record. A submit stops there with the toast, while a
// draft is stored without a consultant.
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

// The first call only asks and sends nothing, and it must leave `busy` false so that the call with
// the judgement gets through. An empty reason is sent as it is, and a visit without a name gets a
// placeholder with the last four digits of the phone.
it('asks for the judgement first, and sends it', async () => {
  const { toSave, busy, sent, host } = setUp({ ruleJudgment: '1' }, { '/v1/visit': { visitId: '5' } })
  await toSave(false)
  expect(host.askJudgement).toHaveBeenCalledOnce()
  expect(busy.value).toBe(false)
  await toSave(false, { type: 'invalid', input: '' })
  expect(sent('/v1/visit')).toMatchObject([{ ifEffective: 0, effectiveReason: '', remarkName: '客户0001' }])
  expect(host.done).toHaveBeenCalledWith({ pagesBack: 1, visitId: '5', isRefused: true })
})

/**
 * The expected values are `repId`, `tempRepId` and `agentName`. A draft with a whole number drops
 * the agent and keeps the report in `tempRepId` only. A hidden match takes `repId` from
 * `codeRepID`, which is not set here, so the draft has none while the submit falls back to report
 * 7.
 */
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
