import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { badge } from '@/platform/badge'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { visitBandVoiceList } from './bindRecording'
import { useBadgeReception } from './useBadgeReception'

vi.mock('@/platform/dialogs')
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers().restoreAllMocks())

const visit = { visitId: '5' }
const ok = (data: any = null) => ({ code: 200, data, msg: '' })

function setUp(aiVoiceCard: object, { recording = false, answers = {} } = {}) {
  saveAuthConfig({ user: { currentRoleCode: 'ZYGW' } as any, aiVoiceCard })
  const device = { recording }
  vi.spyOn(badge, 'status').mockResolvedValue(ok(3))
  vi.spyOn(badge, 'currentFile').mockResolvedValue(ok('/record/a.mp3'))
  vi.spyOn(badge, 'isRecording').mockImplementation(async () => ok(Number(device.recording)))
  vi.spyOn(badge, 'stopRecording').mockImplementation(async () => ok((device.recording = false)))
  vi.spyOn(badge, 'startRecording').mockImplementation(async () =>
    device.recording ? { ...ok(), code: 24 } : ok((device.recording = true)),
  )
  const reception = effectScope().run(() => useBadgeReception({ update() {}, reload() {} }))!
  return { sent: answerWith(answers), device, reception }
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

it('stops the badge again when its file cannot be bound', async () => {
  const { device, reception } = setUp({ sn: 'HB1' }, { answers: { '/bindRecord': failsWith('400') } })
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
