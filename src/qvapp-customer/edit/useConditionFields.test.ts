import { createApp, h, nextTick } from 'vue'
import { afterAll, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import ConditionPopups from './components/ConditionPopups.vue'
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

  backend.answers[consultants] = { data: [{ id: '7', name: '许诺' }] }
  ;[...document.querySelectorAll('button')].find(one => one.textContent!.includes('重'))!.click()
  await vi.waitFor(() => expect(document.body.textContent).toContain('许诺'))
  expect(editor.fields.value[0].descVal).toBe('许诺')
  expect(editor.isChanged.value).toBe(false)
  app.unmount()
  root.remove()
})
