import { expect, it, vi } from 'vitest'
import { sentOnce } from './sentOnce'

const lost = { code: '-88' }

it.each([
  ['a lost answer that was carried out', [lost], ['a'], 1, 'found'],
  ['a lost request', [lost, 'sent'], [], 2, 'sent'],
  ['a refusal', [{ code: '500' }, 'sent'], ['a'], 2, 'sent'],
  ['an answer that names its failure', [{ error: lost }], ['a'], 1, 'found'],
])('after %s the second call sends only what is missing', async (_, answers, added, times, outcome) => {
  const entries = ['old']
  const send = vi.fn(async (text: string) => {
    const answer = answers[send.mock.calls.length - 1]
    entries.push(...added.filter(() => text === 'a' && send.mock.calls.length === 1))
    if (typeof answer === 'object' && 'code' in answer) throw answer
    return answer as unknown
  })
  const post = sentOnce(
    send,
    async (before, text) => entries.slice(before).includes(text) && 'found',
    () => entries.length,
  )
  await post('a').catch(() => {})
  expect(await post('a')).toBe(outcome)
  expect(send).toHaveBeenCalledTimes(times)
})

it.each([
  ['may not look', '403', 2],
  ['still has no connection', '-88', 1],
])('after a lost answer a user who %s sends again or not', async (_, code, times) => {
  const send = vi.fn(async () => Promise.reject(lost))
  const post = sentOnce(send, async () => Promise.reject({ code }))
  await post().catch(() => {})
  await post().catch(() => {})
  expect(send).toHaveBeenCalledTimes(times)
})
