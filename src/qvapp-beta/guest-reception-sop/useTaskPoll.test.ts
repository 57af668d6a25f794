/*
 * Answers each request of useTaskPoll by hand, to fix the order in which reads and a save overlap.
 * A read begun before the save must be dropped; only the one that put starts may replace the saved
 * text.
 */
import { expect, it, vi } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { useTaskPoll } from './useTaskPoll'

it.each([
  ['poll', 1],
  ['refresh of a finished text', 2],
])('keeps a saved text, though a %s from before the save is still under way', async (_, taskStatus) => {
  const answers: ((summary: string) => void)[] = []
  const read = () =>
    new Promise<any>(done => answers.push(summary => done({ data: { taskStatus, summary } })))
  const { result: text } = mountSetup(() => useTaskPoll<{ taskStatus: number; summary: string }>(read))

  text.start()
  answers[0]('AI')
  await vi.waitFor(() => expect(text.data.value?.summary).toBe('AI'))
  text.start()
  text.put({ summary: '已修改' })
  // This read was overtaken by put, whose own read is number 2.
  answers[1]('AI')
  await new Promise(done => setTimeout(done))
  expect(text.data.value?.summary).toBe('已修改')
  answers[2]('已修改，AI')
  await vi.waitFor(() => expect(text.data.value?.summary).toBe('已修改，AI'))
})
