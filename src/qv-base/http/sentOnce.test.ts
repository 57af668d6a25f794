import { expect, it, vi } from 'vitest'
import { createdOnce, sentOnce } from './sentOnce'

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

it.each([
  ['sentOnce', sentOnce, 'sent'],
  ['createdOnce', createdOnce, 'found'],
])('after a lost answer %s sends a changed form, or looks for its record', async (_, once, outcome) => {
  const send = vi.fn(async (_: object) => 'sent').mockRejectedValueOnce(lost)
  const save = once(send, async () => 'found')
  const form = { name: 'a' }
  await save(form).catch(() => {})
  form.name = 'b'
  expect(await save(form)).toBe(outcome)
})

it('still asks for a request without an answer after another one has been answered', async () => {
  const send = vi.fn(async (_: string) => 'sent').mockRejectedValueOnce(lost)
  const post = sentOnce(
    send,
    async (before, text) => before + text,
    () => send.mock.calls.length,
  )
  await post('a').catch(() => {})
  expect([await post('b'), await post('a'), await post('a')]).toEqual(['sent', '0a', 'sent'])
})

it('asks for the last request without an answer when the form changes each time', async () => {
  const asked: string[] = []
  let name = ''
  const save = createdOnce(
    async () => Promise.reject(lost),
    async sent => void asked.push(sent),
    () => name,
  )
  for (name of ['a', 'b', 'c']) await save().catch(() => {})
  expect(asked).toEqual(['a', 'b'])
})
