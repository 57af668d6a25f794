import { expect, it, vi } from 'vitest'
import { followOnce } from './followOnce'

it.each([
  ['a colleague has added one word of it', '电话', {}, 2],
  ['it was stored', '电话沟通，周末来访', {}, 1],
  ['it has changed since', '电话沟通，周末来访', { intentLevel: '0' }, 2],
])(
  'after a lost answer a follow-up is sent again unless it is on record: %s',
  async (_, stored, change, times) => {
    const texts = ['电话沟通，周末来访']
    const send = vi.fn().mockRejectedValueOnce({ code: '-88' }).mockResolvedValue({ code: '0' })
    const save = followOnce(send, async () => [...texts])
    const form = { data: [{ data: [{ fieldValue: '电话沟通，周末来访 ' }] }] }
    await save(form).catch(() => texts.unshift(stored))
    expect(await save({ ...form, ...change })).toEqual({ code: '0' })
    expect(send).toHaveBeenCalledTimes(times)
  },
)
