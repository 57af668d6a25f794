import { afterEach, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useConditionFields } from './useConditionFields'

const backend = useBackend()
afterEach(backend.end)

it('offers the consultants of a server that names no teams', async () => {
  backend.answers['GET /saas/v2/estate/consultants'] = { data: [{ id: '7', name: '许诺', teamId: null }] }
  const { loadStaff, prepare, teams } = useConditionFields()
  await loadStaff()
  const field = { filedCode: 'user_id', filedName: '销售顾问', fieldFormat: 2, values: [] }
  expect(prepare(field, []).values).toEqual([{ value: '7', name: '许诺' }])
  expect(teams.value).toMatchObject([{ teamName: '未分组', children: [{ userId: '7', userName: '许诺' }] }])
})
