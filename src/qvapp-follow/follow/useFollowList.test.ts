import { expect, it, onTestFinished, vi } from 'vitest'
import { offlineText } from '@/qv-base/http/failure'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useFollowList } from './useFollowList'

it.each([
  ['a refusal', { code: '403', msg: '没有访问权限' }, ''],
  ['no response', new Error('request:fail'), offlineText],
])('tells a missing right from a failure that another try may mend: %s', async (_, answer, problem) => {
  const backend = useBackend({ 'GET /follow/app/follow/permission': answer })
  onTestFinished(backend.end)
  const { result } = mountSetup(() => useFollowList(() => {}))
  void result.checkPermission()
  await vi.waitFor(() => expect(result.permission.value).toBe('refused'))
  expect(result.problem.value).toBe(problem)
})
