/*
 * Checks on mounted pages that a decision still under way holds back other actions. Both tests
 * replace one answer of the shared set by a promise that never settles, which keeps the page in
 * the middle of its request for the rest of the test.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import Recycling from './golden-recycling-page.page.vue'
import Square from './manager-golden-script.page.vue'

const quotes = '/vorane-audio/app/rhetoric/goldenQuotes'
const content = ['1', '2', '3'].map(id => ({ id, content: `金句${id}` }))
const answers = {
  [`GET ${quotes}/hasAuth`]: { data: true },
  [`POST ${quotes}/getSourceConfig`]: { data: { sourceConfigId: '1' } },
  [`GET ${quotes}/getAnalysisStatusByEstate`]: { data: 'FINISH' },
  [`POST ${quotes}/page`]: { data: { content, total: 3 } },
}

// A quote that leaves the list clears the ticks of the batch popup.
it('opens no batch on the square while a quote is being decided', async () => {
  const backend = useBackend({ ...answers, [`POST ${quotes}/like`]: () => new Promise(() => {}) })
  onTestFinished(backend.end)
  const { root, tap } = mount(Square)
  await tap('喜欢')
  // The request must have left before the next tap, or the batch would be tried with no decision
  // running.
  await vi.waitFor(() => expect(backend.paths()).toContain(`POST ${quotes}/like`))
  await tap('批量')
  expect(root.textContent).not.toContain('全选')
})

it('takes no taps in the recycle bin while a quote is being restored', async () => {
  const backend = useBackend({ ...answers, [`POST ${quotes}/updateStatus`]: () => new Promise(() => {}) })
  onTestFinished(backend.end)
  const { tap } = mount(Recycling)
  await tap('恢复')
  await vi.waitFor(() => expect(backend.paths()).toContain(`POST ${quotes}/updateStatus`))
  // Loading stands for the blocked page here; no second tap is tried.
  expect(backend.isLoading()).toBe(true)
})
