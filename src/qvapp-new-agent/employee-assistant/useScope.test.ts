/*
 * Loads the scope selection from a fake backend and checks how the answer sets chatReady and the
 * error.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useScope } from './useScope'

const active_scope = { type: 'team', team_ids: ['3'], name: '一组' }

// Both answers carry the same ready selection, so only the code decides: a missing code passes,
// while '500' fails despite the data.
it.each([
  [{ code: undefined, data: { status: 'ready', selection: { active_scope } } }, true, ''],
  [{ code: '500', data: { status: 'ready', selection: { active_scope } } }, false, '员工范围检查失败'],
])('judges a check answered with %j: ready is %s', async (answer, isReady, error) => {
  const backend = useBackend({ 'POST /new-agent/api/employee-assistant/scope-selection': answer })
  onTestFinished(backend.end)
  const scope = useScope({ entry_mode: 'manager_standalone' }, () => undefined)
  await scope.loadScopeSelection()
  expect([scope.chatReady, scope.error]).toEqual([isReady, error])
})
