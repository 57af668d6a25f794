/*
 * Covers the helpers and the state of a conversation without mounting a page. Answers are passed
 * in as functions, so a test decides whether one resolves or rejects, and fake timers drive the
 * typing.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { messageOf, rotation, timeLabel, useConversation } from './useConversation'

afterEach(() => vi.useRealTimers())

it('rotates questions in groups of four', () => {
  const next = rotation([...'123456789'])
  // Nine questions make three groups; the third starts at index 8 and takes 1 and 2 from the
  // front, and the fourth call begins again.
  expect([next(), next(), next(), next()].map(group => group.join(''))).toEqual([
    '1234',
    '5678',
    '9123',
    '1234',
  ])
  expect(rotation([])()).toEqual([])
})

it('labels a message only after more than five minutes', () => {
  // The second message follows after exactly 300 s, which is not enough; the third follows after
  // 301 s.
  const messages = ['09:00:00', '09:05:00', '09:10:01'].map(time => messageOf({ time: `2025-03-04 ${time}` }))
  expect(messages.map((_, index) => timeLabel(messages, index))).toEqual(['', '', '3月4日 09:10'])
})

it('stays busy until the answer is typed out', async () => {
  vi.useFakeTimers()
  const chat = useConversation()
  await chat.answer(async () => ({ content: '三房两厅' }))
  // A letter appears every 50 ms, so 100 ms show two of the four.
  vi.advanceTimersByTime(100)
  expect([chat.textOf(chat.messages.value[0]), chat.sending.value]).toEqual(['三房', true])
  vi.advanceTimersByTime(100)
  expect([chat.textOf(chat.messages.value[0]), chat.sending.value]).toEqual(['三房两厅', false])
})

it('replaces the placeholder of a failed question with an error line', async () => {
  const chat = useConversation()
  await chat.answer(() => Promise.reject({ msg: '服务繁忙' }))
  expect(chat.messages.value).toMatchObject([{ type: 'error', record: { content: '服务繁忙' } }])
  expect(chat.sending.value).toBe(false)
})

it.each([
  ['comes back', '三房有几套', '三房有几套', '三房有几套'],
  ['does not touch the next one', '三房有几套', '四房', '四房'],
  ['does not come back when it was a suggestion', '客户预算', '', ''],
])('a question without an answer %s', async (_, question, next, left) => {
  const chat = useConversation()
  if (next) chat.draft.value = '三房有几套'
  chat.say(question)
  expect(chat.draft.value).toBe('')
  // In the first case nothing is typed while waiting, so the draft is still empty when the failure
  // puts the question back.
  if (next !== question) chat.draft.value = next
  await chat.answer(() => Promise.reject(new Error('offline')))
  expect(chat.draft.value).toBe(left)
  // A question of a guide is sent without `say`.
  chat.draft.value = ''
  await chat.answer(() => Promise.reject(new Error('offline')))
  expect(chat.draft.value).toBe('')
})
