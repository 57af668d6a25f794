import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { beginSession, endSession } from '../sessionWork'
import { sendPart } from './partUpload'

const plan = { preSignedUrls: ['https://store/0'], headers: {} }
const part = { filePath: 'a', fileSize: 1, partSize: 1, index: 0, plan, tag: 't' }

it.each([
  ['at once', true, () => {}, [3, 3]],
  ['after a pause without a network', false, () => {}, [1, 3]],
  ['never for another user', false, () => (endSession(), beginSession()), [1, 1]],
])('tries a part without an answer again: %s', async (_, isOnline, meanwhile, tries) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline)
  onTestFinished(() => online.mockRestore())
  const send = vi.fn(async () => ({ code: '-1', data: 't', msg: '' }))
  onTestFinished(standIn('http', { sendPart: send }))
  void sendPart(part, 3)
  await vi.advanceTimersByTimeAsync(100)
  const soon = send.mock.calls.length
  meanwhile()
  await vi.advanceTimersByTimeAsync(40_000)
  expect([soon, send.mock.calls.length]).toEqual(tries)
})
