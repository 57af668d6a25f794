import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as pages from '@/platform/pages'
import { useBackend } from '@/qv-base/testing/backend'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { useStaffVoice } from './useStaffVoice'

const session = '/staff/app/sales-center/staff/9/detail/voice-sessions/12'
let backend: ReturnType<typeof useBackend>
let detail: VoiceDetail
let staff: ReturnType<typeof useStaffVoice>
let leave: () => void
const openPage = vi.fn(async (_url: string) => ({ ok: true }))

beforeEach(() => {
  vi.useFakeTimers()
  openPage.mockClear()
  vi.spyOn(pages, 'openPage').mockImplementation(openPage as never)
  backend = useBackend({
    [`GET ${session}/recording`]: { data: { sessionId: '12', asrStatus: 'SUCCESS', transcriptText: '好' } },
    [`GET ${session}`]: { data: { sessionStatus: 'PROCESSING' } },
    [`POST ${session}/assistant-context`]: { data: { contextId: 'c', defaultQuestion: '价格 & 首付？' } },
  })
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      staff = useStaffVoice()
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  leave = () => app.unmount()
  Object.assign(detail, { options: { targetUserId: '9', sessionId: '12' }, audioIds: ['12'] })
})
afterEach(() => {
  leave()
  backend.end()
  vi.restoreAllMocks()
  vi.useRealTimers()
})
const later = () => vi.advanceTimersByTimeAsync(10_000)

it('follows a session to the end of its analysis, also over failures', async () => {
  expect(await staff.load()).toBe(true)
  expect([staff.displayState.value, detail.transcriptInfo.texts.length]).toEqual(['processing', 1])
  await staff.handleMessageClick()
  expect([backend.toasts, openPage.mock.calls]).toEqual([['录音分析中，请稍后'], []])

  const recording = backend.answers[`GET ${session}/recording`]
  backend.answers[`GET ${session}/recording`] = { code: '500' }
  await later()
  backend.answers[`GET ${session}/recording`] = recording
  backend.answers[`GET ${session}`] = { data: { analysis: { analysisStatus: 'SUCCESS' } } }
  await later()
  expect([staff.displayState.value, detail.failure]).toEqual(['success', undefined])
  const asked = backend.requests.length
  await later()
  expect(backend.requests).toHaveLength(asked)
})

it('shows a transcript that grows without a new sentence, and keeps the chosen speakers while it stays the same', async () => {
  await staff.load()
  detail.selectedSpeakers = []
  await later()
  expect(detail.selectedSpeakers).toEqual([])
  backend.answers[`GET ${session}/recording`] = {
    data: { asrStatus: 'SUCCESS', transcriptText: '好的，明天见' },
  }
  await later()
  expect(detail.transcriptInfo.texts.map(({ text }) => text)).toEqual(['好的，明天见'])
})

it('opens the assistant once, with a question as it stands', async () => {
  backend.answers[`GET ${session}`] = { data: { analysis: { analysisStatus: 'SUCCESS' } } }
  await staff.load()
  await Promise.all([staff.handleMessageClick(), staff.handleMessageClick()])
  expect(openPage.mock.calls).toEqual([
    [
      `/qvapp-resources/ai/voice?biz_id=12&type=7&context_id=c&default_question=${encodeURIComponent('价格 & 首付？')}`,
    ],
  ])
  backend.answers[`POST ${session}/assistant-context`] = { code: '500', msg: '' }
  await staff.handleMessageClick()
  expect([backend.toasts, backend.isLoading()]).toEqual([['录音小助理暂不可用'], false])
})

it('says that a session did not load', async () => {
  backend.answers[`GET ${session}/recording`] = { code: '500' }
  expect([await staff.load(), detail.failure?.desc]).toEqual([false, '盘销录音加载失败'])
})

it.each([
  [{ sourceType: '1' }, '/qvapp-resources/ai/voice?biz_id=12&type=1'],
  [{ sourceType: '4', virtualId: '8' }, '/qvapp-resources/ai/voice?biz_id=8&type=4'],
  [{ sourceType: 'recording-center' }, '/qvapp-resources/ai/voice?biz_id=12&type=8&business_scene=meeting'],
])('names the recording to the assistant: %o', async (options, url) => {
  detail.options = options
  if (detail.isRecordingCenterType) detail.audioInfo.businessScene = ' meeting '
  await staff.handleMessageClick()
  expect(openPage).toHaveBeenCalledWith(url)
})
