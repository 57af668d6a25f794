/*
 * Checks that a state ticked in the report list's filter counts only after confirmation, and that
 * closing the dropdown discards it.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ReportList from './reportListUnocss.page.vue'

it('counts and sends only the states that were confirmed', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const { root, tap } = mount(ReportList)
  const sent = () => backend.requests.at(-1)?.data.repShowStatus
  await tap('推荐状态')
  const [first, second] = [...root.querySelectorAll('.chips button')].map(chip => chip.textContent.trim())
  await tap(first)
  await tap('推荐状态')
  expect(root.textContent).not.toContain('推荐状态1')

  await tap('推荐状态')
  await tap(second)
  await tap('确定')
  // The list holds the second chip's state alone; a surviving first choice would add another entry
  // and raise the count.
  await expect.poll(sent).toEqual([1])
  expect(root.textContent).toContain('推荐状态1')
})
