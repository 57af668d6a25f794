import { effectScope } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import '@/composables/forms.start'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import UrgeReminder from '../urge-reminder.page.vue'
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

it('keeps recipients whom the list no longer holds when another one is added', async () => {
  const api = '/template-center/api/template'
  const people = [
    { userId: '9', userName: '沈岚', roleCodes: ['salerAdmin'] },
    { userId: '10', userName: '方小满', roleCodes: ['salerAdmin'] },
    { userId: '1', userName: '周敏', roleCodes: ['tenantAdmin'] },
  ]
  const rule = { id: 'r', llm: '大于5个', userIds: ['9', '1', 'left'], appNotificationOn: 1 }
  const backend = useBackend({
    [`GET ${api}/manager/list`]: { data: people },
    [`GET ${api}/alert/config/list`]: { data: [rule] },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(UrgeReminder, {}, '?id=t')
  await vi.waitFor(() => expect(root.textContent).toContain('周敏'))
  for (const name of ['添加', '方小满', '确定', '移除沈岚', '保存']) await tap(name)
  await expect
    .poll(() => backend.requests.find(({ path }) => path.endsWith('/update'))?.data.userIds)
    .toEqual(['10', '1', 'left'])
})

it('keeps what is changed while the page reads again after a restore without an answer', async () => {
  const config = '/template-center/api/template/alert/config'
  const rule = { id: 'r', llm: '大于5个', userIds: ['9'] }
  const backend = useBackend({
    [`GET ${config}/list`]: { data: [rule] },
    [`POST ${config}/restore-default`]: new Error('lost'),
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { root, tap } = mount(UrgeReminder, {}, '?id=t')
  const isOn = (way: string) =>
    [...root.querySelectorAll('[role=checkbox]')]
      .find(({ textContent }) => textContent.includes(way))
      ?.getAttribute('aria-checked')
  await vi.waitFor(() => expect(isOn('短信推送')).toBe('false'))

  let answer: (() => void) | undefined
  backend.answers[`GET ${config}/list`] = () =>
    new Promise(done => (answer = () => done({ data: [{ ...rule, phoneNotificationOn: 1 }] })))
  await tap('恢复默认')
  await vi.waitFor(() => expect(answer).toBeTruthy())
  await tap('短信推送')
  answer!()
  await new Promise(done => setTimeout(done))
  expect(['短信推送', '电话提醒'].map(isOn)).toEqual(['true', 'false'])
})
