/*
 * Follows condition fields from stored conditions through editing to what is saved, partly with
 * the popups mounted. The tests share one fake backend, so those that load consultants set its
 * answer first. Those that write go through `prepare`, `edit` and `write` in this order, because
 * `edit` sets the state against which changes are measured.
 */
import { createApp, h, nextTick } from 'vue'
import { afterAll, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ConditionPopups from './components/ConditionPopups.vue'
import TextFilterPop from './components/TextFilterPop.vue'
import { clearField } from './conditionFields'
import { useConditionFields } from './useConditionFields'

const backend = useBackend()
afterAll(backend.end)
const consultants = 'GET /saas/v2/estate/consultants'
const staffField = { filedCode: 'user_id', filedName: '销售顾问', fieldFormat: 2, values: [] }

it('offers the consultants of a server that names no teams', async () => {
  backend.answers[consultants] = { data: [{ id: '7', name: '许诺', teamId: null }] }
  const { loadStaff, prepare, teams } = useConditionFields()
  await loadStaff()
  expect(prepare(staffField, []).values).toEqual([{ value: '7', name: '许诺' }])
  expect(teams.value).toMatchObject([{ teamName: '未分组', children: [{ userId: '7', userName: '许诺' }] }])
})

it('loads the consultants again where they are chosen', async () => {
  backend.answers[consultants] = { code: '500', msg: '顾问服务繁忙' }
  const editor = useConditionFields()
  await editor.loadStaff()
  // The load has failed, so the field holds the chosen "7" without a name for it.
  editor.edit([editor.prepare(staffField, [{ filedCode: 'user_id', values: ['7'] }])])
  editor.open(editor.fields.value[0])
  const root = document.createElement('div')
  const app = createApp({
    render: () =>
      h(ConditionPopups, {
        visible: editor.isPopupOpen.value,
        field: editor.current.value,
        teams: editor.teams.value,
        staff: editor.consultants,
        onRetryStaff: editor.loadStaff,
      }),
  })
  app.mount(root)
  document.body.append(root)
  await nextTick()
  expect(document.body.textContent).toContain('顾问服务繁忙')

  // The button in the popup calls `loadStaff` again, this time with an answer that has people in
  // it.
  backend.answers[consultants] = { data: [{ id: '7', name: '许诺' }] }
  ;[...document.querySelectorAll('button')].find(one => one.textContent!.includes('重'))!.click()
  await vi.waitFor(() => expect(document.body.textContent).toContain('许诺'))
  expect(editor.fields.value[0].descVal).toBe('许诺')
  // `loadStaff` names the people in the default values too. If it did so only in the fields on
  // show, the new text could pass for an edit.
  expect(editor.isChanged.value).toBe(false)
  app.unmount()
  root.remove()
})

it('keeps the blanks within a keyword', async () => {
  const onSubmit = vi.fn()
  // Only the blank at the end is cut off; the one between the digits belongs to the keyword.
  const stored = { activeOperator: 'contains', activeValue: ['12 34 '] }
  const { tap } = mount(TextFilterPop, { visible: true, ...stored, onSubmit })
  await tap('确定')
  expect(onSubmit).toHaveBeenCalledWith({ fieldIndex: '', operator: 'contains', values: ['12 34'] })
})

it('lets consultants who are gone leave with the next choice, not before', async () => {
  backend.answers[consultants] = { data: [{ id: '7', name: '许诺' }] }
  const editor = useConditionFields()
  await editor.loadStaff()
  editor.edit([editor.prepare(staffField, [{ filedCode: 'user_id', values: ['7', '9'] }])])
  const [field] = editor.fields.value
  // `edit` got no stored conditions here, so the values are written from the field itself, which
  // still holds "9" although no consultant has that id.
  expect(editor.write('group').conditions[0].values).toEqual(['7', '9'])
  const onChange = vi.fn()
  const staff = editor.consultants
  const { tap } = mount(ConditionPopups, { visible: true, field, teams: editor.teams.value, staff, onChange })
  await tap('确定')
  expect(onChange.mock.lastCall![0].defVal).toEqual(['7'])
})

it('saves untouched conditions as they came, and those on fields that are not offered', () => {
  // No field is prepared for `duration_type`, so nobody can have changed it and `write` hands it
  // back.
  const stored = [
    { fieldCode: 'user_id', fieldFormat: 2, values: ['7'], fullValues: ['许诺'] },
    { fieldCode: 'duration_type', fieldFormat: 2, values: ['4'] },
  ]
  const editor = useConditionFields()
  editor.edit([editor.prepare(staffField, stored)], stored)
  // `toEqual` passes over `problem`, which is undefined as long as a condition is left.
  expect(editor.write('group')).toEqual({ conditions: stored })
  editor.change(clearField(editor.fields.value[0]))
  expect(editor.write('group')).toEqual({ conditions: [stored[1]] })
})

it('saves an untouched relative time with the days that it means today', () => {
  // Days this far back can't be the last seven days of the present, so the comparison at the end
  // proves that they were worked out again.
  const values = ['2020-01-01 00:00:00', '2020-01-07 23:59:59']
  const dynamicsTime = { timeType: 'LAST', variable: 7 }
  const stored = [{ filedCode: 'follow_time', fieldName: '时间筛选', fieldFormat: 5, values, dynamicsTime }]
  const editor = useConditionFields()
  const field = { filedCode: 'follow_time', filedName: '跟进时间', fieldFormat: 5 }
  editor.edit([editor.prepare(field, stored)], stored)
  const [condition] = editor.write('temp').conditions
  expect(condition).toMatchObject({ fieldName: '时间筛选', dynamicsTime })
  expect(condition.values).not.toEqual(values)
})
