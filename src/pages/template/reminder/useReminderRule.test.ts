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

it('updates the rule that a first save without an answer has created', async () => {
  const config = '/template-center/api/template/alert/config'
  const backend = useBackend({
    'GET /template-center/api/template/manager/list': {
      data: [{ userId: '9', roleCodes: ['salerAdmin'] }],
    },
    [`POST ${config}/create`]: new Error('lost'),
  })
  const scope = effectScope()
  const form = scope.run(useReminderRule)!
  await form.open({ templateId: 't', level2Type: '', navTitle: '逼单提醒' })
  form.condition = '大于5个'
  expect(await form.handleSave()).toBe(false)
  // Nothing says whether the rule is there.
  backend.answers[`GET ${config}/list`] = { code: '500' }
  expect(await form.handleSave()).toBe(false)
  expect(backend.paths().filter(path => path.endsWith('/create'))).toHaveLength(1)

  backend.answers[`GET ${config}/list`] = { data: [{ id: 'r', llm: '大于5个', userIds: ['9'] }] }
  backend.answers[`POST ${config}/create`] = { code: '400', msg: '该模板已有提醒配置' }
  form.condition = '大于6个'
  backend.answers[`PUT ${config}/update`] = { code: '400', msg: '提醒人已离职' }
  expect([await form.handleSave(), backend.toasts.at(-1)]).toEqual([false, '提醒人已离职'])
  delete backend.answers[`PUT ${config}/update`]
  expect([await form.handleSave(), backend.toasts.at(-1)]).toEqual([true, '保存成功'])
  const updated = backend.requests.findLast(({ path }) => path.endsWith('/update'))
  expect(updated?.data).toMatchObject({ id: 'r', llm: '大于6个' })
  scope.stop()
  backend.end()
})
