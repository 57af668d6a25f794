/*
 * Checks the line of text that sums up a temporary filter, made of conditions or of chosen groups.
 * Conditions need names that the backend supplies for options and colleagues, so those cases wait
 * for requests; groups are passed in and can be read right after mounting.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import TemporaryFilterLine from './TemporaryFilterLine.vue'

/**
 * The configuration carries its code as `filedCode`, while the chosen conditions below carry
 * `fieldCode`; the two are matched by value.
 */
const fields = [
  {
    filedCode: 'visit_status',
    filedName: '来访阶段',
    fieldFormat: 2,
    values: [{ value: '2', name: '复访' }],
  },
  { filedCode: 'user_id', filedName: '顾问', fieldFormat: 2, values: [] },
  { filedCode: 'visit_time', filedName: '来访时间', fieldFormat: 5, values: [] },
]
const condition = (fieldCode: string, fieldName: string, values: string[], more = {}) => ({
  fieldCode,
  fieldName,
  fieldFormat: 2,
  values,
  ...more,
})

it.each([
  ['a chosen option', condition('visit_status', '来访阶段', ['2']), '来访阶段：复访'],
  [
    'a card that also offers other values',
    condition('visit_status', '来访阶段', ['2'], { supportOther: true }),
    '来访阶段：复访',
  ],
  ['a colleague', condition('user_id', '顾问', ['7']), '顾问：许诺'],
  ['a colleague who has left', condition('user_id', '顾问', ['8']), '顾问'],
  [
    'a period',
    condition('visit_time', '来访时间', ['2026-01-01 00:00:00', '2026-01-31 23:59:59'], { fieldFormat: 5 }),
    '来访时间：2026-01-01 至 2026-01-31',
  ],
])('says what a drill-down has chosen: %s', async (_, chosen, text) => {
  const backend = useBackend({
    'GET /customer/customer-group/conditions': { data: { conditions: fields } },
    'GET /saas/v2/estate/consultants': { data: [{ id: '7', name: '许诺' }] },
  })
  // Each case starts a backend of its own, so it has to be ended with the case, even when an
  // expectation fails.
  onTestFinished(backend.end)
  // This condition is not among the configured fields and brings its own wording in `descVal`; the
  // closing bar must not show in the text.
  const byHand = condition('intent_level', '意向', ['A'], { descVal: 'A级|' })
  const { root } = mount(TemporaryFilterLine, { condition: { conditions: [chosen, byHand] }, groups: [] })
  await vi.waitFor(() => expect(backend.requests.length).toBeGreaterThan(0))
  // The names arrive with the answers, so the text is polled until it is complete.
  await vi.waitFor(() => expect(root.querySelector('p')!.textContent).toBe(`${text}；意向：A级`))
})

it.each([
  ['as they are called now', ['7', '8'], '学区改善、老客户'],
  ['as they were called, if one is gone', ['7', '9'], '学区三房、老客户'],
])('names chosen groups %s', (_, groupIds, text) => {
  const groups = [
    { id: '7', groupName: '学区改善' },
    { id: '8', groupName: '老客户' },
  ]
  // The stored names are joined by a bar. With 7 and 8 both groups are found and their present
  // names count; 9 is not found, so the stored names are used for both, also for 7.
  const condition = { groupIds, groupName: '学区三房|老客户' }
  const { root } = mount(TemporaryFilterLine, { condition, groups })
  expect(root.querySelector('p')!.textContent).toBe(text)
})
