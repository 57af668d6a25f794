/*
 * Searches for a customer, reports them again and checks the row when that report gets no answer.
 * The list's answer depends on whether the report was sent, so the button goes once the new state
 * is shown.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import CustomerSearch from './index.page.vue'

// Without a layout no row is in view.
vi.mock('@/components/page/WindowedRows.vue', () => ({
  // Draws each row through the default slot, whatever its position.
  default: (props: { rows: object[] }, { slots }: any) => props.rows.map(item => slots.default({ item })),
}))

it('offers no second report of a customer when the first one was made without an answer', async () => {
  const report = { repId: '1', repName: '端木青', followAgentId: '' }
  const sent = answerWith({
    'rep-page': () => ({
      totalRecords: 1,
      data: [{ ...report, repShowStatus: sent('re-report').length ? 1 : 8 }],
    }),
    're-report': failsWith('-88'),
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { root, tap } = mount(CustomerSearch)
  await typeInto(root.querySelector('input'), '端木')
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await tap('再次推荐')
  await vi.waitFor(() => expect(sent('re-report')).toHaveLength(1))
  await vi.waitFor(() => expect(root.textContent).not.toContain('再次推荐'))
  // The row has to be renewed, not removed.
  expect(root.textContent).toContain('端木青')
})
