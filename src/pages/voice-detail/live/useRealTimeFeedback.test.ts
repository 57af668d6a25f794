/*
 * Checks what a verdict on a reminder sends, what the popup shows afterwards and when the page is
 * left. Before each test a small app is mounted whose setup calls the composable, and the test
 * then calls its handlers directly. The request, the way back and the dialogs are mocks, so
 * results are read from the recorded calls and the popup's two refs.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/realTimeApi'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { useRealTimeFeedback } from './useRealTimeFeedback'

vi.mock('@/api/realTimeApi')
vi.mock('@/composables/goBackOrHome')
vi.mock('@/platform/dialogs')

/**
 * The two ids differ, so the first test can tell that logicFragmentId comes from fragmentId, 70,
 * and not from fileId, 7.
 */
const record = { fileId: '7', fragmentId: '70', summary: '催客户下定', startTime: '', endTime: '', status: 2 }
const reload = vi.fn()
const sent = () =>
  vi.mocked(api.saveRealTimeFeedback).mock.calls.map(([{ accuracy, errorReason }]) => [accuracy, errorReason])
let feedback: ReturnType<typeof useRealTimeFeedback>
let close: () => void

beforeEach(() => {
  vi.resetAllMocks()
  // The reset above also removes the answers a test has set, so the good default has to be set
  // again each time.
  vi.mocked(api.saveRealTimeFeedback).mockResolvedValue({ code: '0', msg: '', data: null })
  const app = createApp({
    setup() {
      feedback = useRealTimeFeedback({ subject: () => ({ visitId: '601' }), reload })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  close = () => app.unmount()
})
afterEach(() => close())
const shown = () => [feedback.feedbackPopupVisible.value, feedback.feedbackPopupMode.value]

it('sends a like at once, and nothing else while it is on its way', async () => {
  const first = feedback.handleRecordFeedback({ record, accuracy: 1 })
  // The first call has set feedbackSubmittingId before its first await, so this one returns at the
  // guard and sends nothing.
  await feedback.handleRecordFeedback({ record, accuracy: 0 })
  await first
  expect([sent(), shown()[0], reload.mock.calls.length]).toEqual([[[1, '']], false, 1])
  expect(vi.mocked(api.saveRealTimeFeedback).mock.calls[0][0]).toMatchObject({
    visitId: '601',
    logicFragmentId: '70',
  })
})

it('asks for the reason of a dislike, keeps it open until it is sent, and thanks', async () => {
  await feedback.handleRecordFeedback({ record, accuracy: 0 })
  // Holds for one request: the first reason fails and leaves the popup in 'reason', the second
  // gets the default answer and moves it to 'thanks'.
  vi.mocked(api.saveRealTimeFeedback).mockRejectedValueOnce({ code: '500' })
  await feedback.popup.onSubmitReason('正常接待')
  expect(shown()).toEqual([true, 'reason'])
  await feedback.popup.onSubmitReason('正常接待')
  expect([shown(), sent().at(-1)]).toEqual([
    [true, 'thanks'],
    [0, '正常接待'],
  ])
})

it('lets the user write why the reminder was wrong after all, while "准确" is still being sent', async () => {
  let answer = () => {}
  vi.mocked(api.saveRealTimeFeedback).mockReturnValueOnce(
    new Promise(done => (answer = () => done({ code: '0', msg: '', data: null }))),
  )
  feedback.askOnLeaving(record)
  const sending = feedback.popup.onAccurate()
  // The mode turns to 'reason' while the like is unanswered; handleFeedbackAccurate looks at the
  // mode after its await and so neither closes the popup nor leaves.
  feedback.popup.onInaccurate()
  answer()
  await sending
  expect([shown(), vi.mocked(goBackOrHome).mock.calls.length]).toEqual([[true, 'reason'], 0])
})

it('takes a closed reason for a dislike without one, and stays open once when that fails', async () => {
  const close = () => feedback.popup['onUpdate:visible'](false)
  await feedback.handleRecordFeedback({ record, accuracy: 0 })
  await close()
  expect([sent(), shown()[0], vi.mocked(goBackOrHome).mock.calls.length]).toEqual([[[0, '']], false, 0])

  vi.mocked(api.saveRealTimeFeedback).mockRejectedValue({ code: '500' })
  await feedback.handleRecordFeedback({ record, accuracy: 0 })
  await close()
  expect(shown()).toEqual([true, 'reason'])
  // The failed close before has set hasCloseFailed, so this one closes without waiting for its
  // request.
  await close()
  expect(shown()[0]).toBe(false)
})

it.each([
  { asked: 'question', event: 'onClose', accuracy: -1 },
  { asked: 'question', event: 'onTimeout', accuracy: -1 },
  { asked: 'reason', event: 'onClose', accuracy: 0 },
] as const)('on the way out $event of the $asked holds nobody up, network or not', one => {
  // This promise never settles, so the checks below pass only if the handler closes and leaves
  // without awaiting it.
  vi.mocked(api.saveRealTimeFeedback).mockReturnValue(new Promise(() => {}))
  feedback.askOnLeaving(record)
  if (one.asked === 'reason') feedback.popup.onInaccurate()
  feedback.popup[one.event]()
  expect([sent(), vi.mocked(goBackOrHome).mock.calls.length]).toEqual([[[one.accuracy, '']], 1])
})

it('leaves after the thanks for a reason that was given on the way out', async () => {
  feedback.askOnLeaving(record)
  feedback.popup.onInaccurate()
  await feedback.popup.onSubmitReason('提醒延误')
  expect(goBackOrHome).not.toHaveBeenCalled()
  // In 'thanks' a close sends nothing; it only carries out the leaving that askOnLeaving left
  // pending.
  await feedback.popup.onClose()
  expect(goBackOrHome).toHaveBeenCalledOnce()
})
