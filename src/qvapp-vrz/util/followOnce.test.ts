import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { customerFollowTexts, followOnce } from './followOnce'

const cases = [
  ['a colleague has added one word of it', '电话', {}, 2],
  ['it was stored', '电话沟通，周末来访', {}, 1],
  ['it has changed since', '电话沟通，周末来访', { intentLevel: '0' }, 2],
] as const

it.each(cases.flatMap(one => (['unshift', 'push'] as const).map(place => [...one, place] as const)))(
  'after a lost answer a follow-up is sent again unless it is on record: %s',
  async (_, stored, change, times, place) => {
    const texts = ['电话沟通，周末来访', '客户很满意']
    const send = vi.fn().mockRejectedValueOnce({ code: '-88' }).mockResolvedValue({ code: '0' })
    const save = followOnce(send, async () => [...texts])
    const form = { data: [{ data: [{ fieldValue: '电话沟通，周末来访 ' }] }] }
    await save(form).catch(() => texts[place](stored))
    expect(await save({ ...form, ...change })).toEqual({ code: '0' })
    expect(send).toHaveBeenCalledTimes(times)
  },
)

it('shows no refusal of the history while the form opens', async () => {
  const path = 'GET /vazaviv-crm/crm/customer-center/common/v2/followHistory'
  const backend = useBackend({ [path]: { code: '400', msg: '无权限' } })
  onTestFinished(backend.end)
  followOnce(vi.fn(), () => customerFollowTexts({ oppId: '1' }))
  await expect.poll(() => backend.toasts).toEqual(['无权限', ''])
})
