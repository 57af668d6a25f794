import { expect, it, vi } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { useTaskPoll } from './useTaskPoll'

it('keeps a saved text, though a read from before the save is still under way', async () => {
  const answers: ((summary: string) => void)[] = []
  const read = () =>
    new Promise<any>(done => answers.push(summary => done({ data: { taskStatus: 1, summary } })))
  const { result: text } = mountSetup(() => useTaskPoll<{ taskStatus: number; summary: string }>(read))

  text.start()
  answers[0]('AI')
  await vi.waitFor(() => expect(text.data.value?.summary).toBe('AI'))
  text.start()
  text.put({ summary: '已修改' })
  answers[1]('AI')
  await Promise.resolve()
  expect(text.data.value?.summary).toBe('已修改')
  answers[2]('已修改，AI')
  await vi.waitFor(() => expect(text.data.value?.summary).toBe('已修改，AI'))
})
