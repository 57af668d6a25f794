/*
 * Checks that repeating a failed save does not store a follow-up twice, and that a refused history
 * stays silent. `notes` plays the server's records, which `load` copies and `send` changes.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { customerFollows, followOnce } from './followOnce'

beforeEach(() => saveAuthConfig({ user: { userName: '程野' } } as never))

const text = '电话未接通'
it.each([
  ['was stored', [{ text, by: '程野', time: '10:05' }], 1],
  ['never arrived, beside an older one like it', [], 2],
  ["never arrived, while a colleague's like it did", [{ text, by: '林晓', time: '10:05' }], 2],
])('stores a follow-up once whose first request %s', async (_, added, times) => {
  const notes = [{ text, by: '程野', time: '09:00' }]
  const load = vi.fn(async () => [...notes])
  const send = vi.fn(async (_: object) => {
    if (send.mock.calls.length > 1) return
    // The note is stored before the error is thrown, as when only the answer gets lost. The second
    // call succeeds without adding anything.
    notes.unshift(...added)
    throw { code: '-88' }
  })
  const save = followOnce(send, load)
  // The older note must be on record before saving, or it could pass for the new one.
  await vi.waitFor(() => expect(load).toHaveResolved())
  // The trailing space checks that texts are compared trimmed.
  const form = { data: [{ data: [{ fieldValue: `${text} ` }] }] }
  await save(form).catch(() => save(form))
  expect(send).toHaveBeenCalledTimes(times)
})

it('shows no refusal of the history while the form opens', async () => {
  const path = 'GET /vazaviv-crm/crm/customer-center/common/v2/followHistory'
  const backend = useBackend({ [path]: { code: '400', msg: '无权限' } })
  onTestFinished(backend.end)
  followOnce(vi.fn(), () => customerFollows({ oppId: '1' }))
  await expect.poll(() => backend.toasts.at(-1)).toBe('')
})
