import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { badge, type Answer } from '@/platform/badge'
import { showToast } from '@/platform/dialogs'
import { isMasked } from '@/platform/masked'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { visitBandVoiceList } from './bindRecording'
import { useBadgeReception } from './useBadgeReception'

vi.mock('@/platform/dialogs')
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers().restoreAllMocks())

const open = () => effectScope().run(() => useBadgeReception({ update() {}, reload() {} }))!
let visits = 0
const newVisit = () => ({ visitId: String(++visits) })
let [visit, nextVisit] = [newVisit(), newVisit()]
// What is known of a visit outlives its page, and so the test.
beforeEach(() => void ([visit, nextVisit] = [newVisit(), newVisit()]))
const ok = (data: any = null) => ({ code: 200, data, msg: '' })

function setUp(
  aiVoiceCard: object,
  { recording = false, answers = {}, file = ok('/record/a.mp3') as Answer<any> } = {},
) {
  saveAuthConfig({ user: { currentRoleCode: 'ZYGW' } as any, aiVoiceCard })
  const device = { recording }
  vi.spyOn(badge, 'status').mockResolvedValue(ok(3))
  vi.spyOn(badge, 'currentFile').mockResolvedValue(file)
  vi.spyOn(badge, 'isRecording').mockImplementation(async () => ok(Number(device.recording)))
  vi.spyOn(badge, 'stopRecording').mockImplementation(async () =>
    device.recording ? ok((device.recording = false)) : { ...ok(), code: 25 },
  )
  vi.spyOn(badge, 'startRecording').mockImplementation(async () =>
    device.recording ? { ...ok(), code: 24 } : ok((device.recording = true)),
  )
  return { sent: answerWith(answers), device, reception: open() }
}
const finish = (flow: unknown) => Promise.all([flow, vi.advanceTimersByTimeAsync(5000)])

it.each([
  [{ sn: 'HB1' }, [['a.mp3']]],
  [{ sn: 'HB1', powerUpRecord: true }, [undefined]],
  [{}, []],
])('a confirmation with the badge %j binds %j', async (card, files) => {
  const { sent, reception } = setUp(card)
  await finish(reception.confirmReception(visit))
  expect(sent('/sale/reception')).toHaveLength(1)
  expect(sent('/bindRecord').map(body => body.recordReceiveMarkList)).toEqual(files)
})

it('shows the success in place of the loading view', async () => {
  const { reception } = setUp({ sn: 'HB1' })
  const confirmed = reception.confirmReception(visit)
  await vi.advanceTimersByTimeAsync(1000)
  expect(showToast).toHaveBeenLastCalledWith(expect.objectContaining({ title: '确认接待成功' }))
  expect(isMasked()).toBe(false)
  await finish(confirmed)
})

it.each([
  [1, 1, 1],
  [2, 0, 0],
  [3, 0, 1],
])('choice %i while an earlier reception is recorded', async (type, completed, confirmed) => {
  const { sent, reception } = setUp(
    { sn: 'HB1' },
    { recording: true, answers: { '/v3/visit': { data: [{}] } } },
  )
  await finish(reception.confirmReception(visit))
  expect(reception.popups).toMatchObject({ choice: true, link: false })
  await finish(reception.switchRecording(type))
  expect([sent('/batch-complete').length, sent('/sale/reception').length]).toEqual([completed, confirmed])
})

it('ends only the other receptions when a running visit gets a recording of its own', async () => {
  const answers = { '/v3/visit': { data: [nextVisit, visit] } }
  const { sent, device, reception } = setUp({ sn: 'HB1' }, { recording: true, answers })
  await finish(reception.openVoice(nextVisit))
  await finish(reception.switchRecording(1))
  expect([sent('/batch-complete'), sent('/visit/complete')]).toEqual([[], [{ visitId: visit.visitId }]])
  expect([vi.mocked(badge.stopRecording).mock.calls.length, device.recording]).toEqual([1, true])
  expect(sent('/bindRecord')).toMatchObject([{ receptionId: nextVisit.visitId }])
})

it.each([
  ['is stopped when the server refuses', '400', {}, false],
  ['goes on when the answer was lost', '-88', {}, true],
  ['that another tap has started goes on', '400', { recording: true }, true],
])('a recording for a failed confirmation %s', async (_, code, badgeState, goesOn) => {
  const answers = { '/sale/reception': failsWith(code) }
  const { device, reception } = setUp({ sn: 'HB1' }, { ...badgeState, answers })
  await finish(reception.confirmReception(visit))
  expect(device.recording).toBe(goesOn)
  expect(showToast).toHaveBeenLastCalledWith(goesOn ? '接待失败' : '接待失败，工牌已停止录音')
})

it('stops the new recording too when the server refuses after the earlier receptions were ended', async () => {
  const answers = { '/v3/visit': { data: [{}] }, '/sale/reception': failsWith('400') }
  const { device, reception } = setUp({ sn: 'HB1' }, { recording: true, answers })
  await finish(reception.confirmReception(visit))
  await finish(reception.switchRecording(1))
  expect([vi.mocked(badge.startRecording).mock.calls.length, device.recording]).toEqual([1, false])
})

it.each([
  ['the same button only binds the recording', 'confirmReception', ''],
  ['the button of a running visit only binds the recording', 'openVoice', ''],
  ['that button does so after the page was opened again', 'openVoice', 'reopened'],
  ['the same button records anew when the badge was stopped', 'confirmReception', 'stopped'],
  ['the button of a running visit does so too', 'openVoice', 'stopped'],
] as const)('after a lost confirmation %s', async (_, next, meanwhile) => {
  const running = { data: [nextVisit, visit] }
  const { sent, device, reception } = setUp(
    { sn: 'HB1' },
    { answers: { '/sale/reception': failsWith('-88'), '/v3/visit': running } },
  )
  await finish(reception.confirmReception(visit))
  if (meanwhile === 'stopped') device.recording = false
  const page = meanwhile === 'reopened' ? open() : reception
  await finish(page[next](visit))
  expect([sent('/sale/reception').length, sent('/bindRecord').length]).toEqual([1, 1])
  expect([page.popups.choice, device.recording]).toEqual([false, true])
})

it.each([
  ['ends its recording', false],
  ['leaves the recording to the next visitor', true],
])('a retry that the server refuses %s', async (_, hasNext) => {
  const answer = vi.fn().mockImplementationOnce(failsWith('-88')).mockResolvedValue({})
  const { device, reception } = setUp({ sn: 'HB1' }, { answers: { '/sale/reception': answer } })
  await finish(reception.confirmReception(visit))
  if (hasNext) await finish(reception.confirmReception(nextVisit))
  answer.mockImplementation(failsWith('400'))
  await finish(reception.confirmReception(visit))
  expect(device.recording).toBe(hasNext)
  answer.mockResolvedValue({})
  await finish(reception.confirmReception(visit))
  expect(device.recording).toBe(true)
})

it.each([
  ['ends its recording', false],
  ['leaves the recording to the next visitor', true],
])('the completion of a visit whose recording was never bound %s', async (_, hasNext) => {
  const answer = vi.fn().mockImplementationOnce(failsWith('-88')).mockResolvedValue({})
  const { device, reception } = setUp({ sn: 'HB1' }, { answers: { '/sale/reception': answer } })
  await finish(reception.confirmReception(visit))
  if (hasNext) await finish(reception.confirmReception(nextVisit))
  await finish(reception.completion(visit)({ uploadVoice: false }))
  expect(device.recording).toBe(hasNext)
})

it('keeps recording when the server does not say whether a confirmation was carried out', async () => {
  const running = vi.fn().mockReturnValueOnce(null).mockImplementation(failsWith('500'))
  const answers = { '/sale/reception': failsWith('-88'), '/v3/visit': running }
  const { sent, device, reception } = setUp({ sn: 'HB1' }, { answers })
  await finish(reception.confirmReception(visit))
  await finish(reception.confirmReception(visit))
  expect([sent('/sale/reception').length, device.recording]).toEqual([1, true])
})

it('asks nobody to end a recording that has ended already', async () => {
  const { reception } = setUp({ sn: 'HB1' })
  void reception.completion(visit)({ uploadVoice: true })
  await vi.advanceTimersByTimeAsync(5000)
  expect(badge.stopRecording).toHaveBeenCalled()
  expect(reception.popups.closing).toBe(false)
})

it.each([
  ['while the badge is still ending the recording before', false, {}],
  ['before the completion of the last visit is answered', true, {}],
  ['before that, with a confirmation that gets no answer', true, { '/sale/reception': failsWith('-88') }],
])('records a visitor who is received %s', async (_, isLate, answers) => {
  const { device, reception } = setUp({ sn: 'HB1' }, { recording: true, answers })
  vi.mocked(badge.stopRecording).mockImplementation(async () => {
    await new Promise(resolve => setTimeout(resolve, 3000))
    return ok((device.recording = false))
  })
  const complete = reception.completion(visit)
  if (!isLate) void complete({ uploadVoice: true })
  await finish(reception.confirmReception(nextVisit))
  if (isLate) void complete({ uploadVoice: true })
  await vi.advanceTimersByTimeAsync(5000)
  expect(device.recording).toBe(true)
})

it('lets a visitor be received though the badge never answers', async () => {
  const { sent, reception } = setUp({ sn: 'HB1' })
  vi.mocked(badge.status).mockReturnValue(new Promise(() => {}))
  void reception.completion(visit)({ uploadVoice: true })
  void reception.confirmReception(nextVisit)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reception.popups).toMatchObject({ link: true, closing: false })
  await finish(reception.answerLink('cancel'))
  expect(sent('/sale/reception')).toHaveLength(1)
  // Nothing follows the message, so the list can be used at once.
  expect(showToast).toHaveBeenLastCalledWith(expect.objectContaining({ title: '确认接待成功', mask: false }))
})

it.each([
  ['bound', {}],
  ['named', { file: { ...ok(), code: 'DEVICE_OFFLINE' } }],
])('stops the badge again when its file cannot be %s', async (_, badgeState) => {
  const answers = { '/bindRecord': failsWith('400') }
  const { device, reception } = setUp({ sn: 'HB1' }, { ...badgeState, answers })
  await finish(reception.openVoice(visit))
  expect([vi.mocked(badge.startRecording).mock.calls.length, device.recording]).toEqual([1, false])
})

it('sends only the groups with a choice, with each length in minutes', () => {
  const recordList = [
    { recordId: 1, filePath: 'a', recordDate: '2024-05-06 10:00:00', recordEndDate: '2024-05-06 10:15:30' },
    { recordId: 2 },
  ]
  const groups = [
    { cusName: '甲', recordList },
    { cusName: '乙', recordList },
  ]
  expect(visitBandVoiceList(groups, { 0: [] })).toEqual([])
  expect(visitBandVoiceList(groups, { 0: [], 1: [1] })).toMatchObject([
    { customerList: [{ customerName: '乙' }], recordList: [{ recordName: 'a', recordTimer: 15.5 }] },
  ])
})
