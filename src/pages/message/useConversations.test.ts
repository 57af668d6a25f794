/*
 * Checks the conversation list against a mocked chat service: unread count, failure, sign-out,
 * endless syncing and the wording of times. `start` runs the composable in a fresh effect scope,
 * which is stopped after each test so that its event listeners do not reach the next one.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { events } from '@/platform/events'
import { hlv } from '@/qv-base/utils/hlv'
import { im } from '@/qv-base/utils/tim'
import { messageTime } from './messageTime'
import { useConversations } from './useConversations'

let scope = effectScope()
const start = () => (scope = effectScope()).run(useConversations)!
const answerWith = (code: number, data: object) =>
  vi.spyOn(im, 'getConversationList').mockResolvedValue({ code, data } as never)

afterEach(() => {
  scope.stop()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

it('counts the unread without the system conversation, survives a failure, and ends when signed out', async () => {
  const badge = vi.spyOn(hlv.tabbar, 'setAppBadgeNumber').mockReturnValue(undefined)
  const conversationList = [
    { conversationID: 's', type: '@TIM#SYSTEM', unreadCount: 9 },
    { conversationID: 'C2Ca', type: 'C2C', unreadCount: 3 },
    { conversationID: 'GROUPb', type: 'GROUP', unreadCount: 4 },
  ]
  answerWith(0, { conversationList })
  const list = start()
  await list.load()
  answerWith(-1, {})
  await list.load()
  // The system conversation's 9 is left out, so the badge gets 3 + 4 = 7, and only once, because
  // the failed second load keeps the list and does not touch the badge.
  expect([list.status, list.data?.length, badge.mock.calls]).toEqual(['ready', 2, [[7]]])
  events.emit('KICKED_OUT', { name: 'KICKED_OUT', data: {} })
  expect([list.status, list.kicked]).toEqual(['empty', true])
})

it('gives up on a service that never finishes syncing', async () => {
  vi.useFakeTimers()
  const request = answerWith(0, { isSyncCompleted: false })
  const list = start()
  void list.load()
  // 99 requests with 98 pauses of 100 ms take 9.8 s, well within this minute.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([request.mock.calls.length, list.status]).toEqual([99, 'empty'])
})

it.each([
  ['2024-03-05T08:05', '08:05'],
  ['2024-03-04T23:10', '昨天 23:10'],
  ['2024-03-03T09:00', '2024年03月03日 09:00'],
])('words the time %s', (time, text) => {
  // Noon on 5 March is taken as now, so today begins at that day's midnight and yesterday one day
  // earlier.
  expect(messageTime(+new Date(time) / 1000, +new Date('2024-03-05T12:00'))).toBe(text)
})
