import { effectScope } from 'vue'
import { expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useReminderRule } from './useReminderRule'

it('restores the default recipients also while the managers are still loading', async () => {
  const api = '/template-center/api/template'
  const backend = useBackend({
    [`GET ${api}/manager/list`]: { code: '500', msg: '服务繁忙' },
    [`GET ${api}/alert/config/list`]: { data: [{ id: 'r', llm: '大于5个', userIds: ['9'] }] },
  })
  const scope = effectScope()
  const form = scope.run(useReminderRule)!
  await form.open({ templateId: 't', level2Type: '', navTitle: '逼单提醒' })

  backend.answers[`GET ${api}/manager/list`] = { data: [{ userId: '9', roleCodes: ['salerAdmin'] }] }
  await Promise.all([form.loadReminderUsers(), form.restoreDefaults()])
  const restored = backend.requests.find(({ path }) => path.endsWith('/restore-default'))
  expect(restored?.data).toMatchObject({ id: 'r', userIds: ['9'] })
  scope.stop()
  backend.end()
})
