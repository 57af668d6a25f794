import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import MyMethod from './myMethod.page.vue'

it.each([
  ['once, though the answer was lost', true, 1],
  ['again when it never arrived and an older method has its name', false, 2],
])('sends a new method %s', async (_, isStored, times) => {
  const older = { templateName: '我的方法', cardGroupVOList: [{ name: '常用', cardInfoList: [] }] }
  let stored: object = older
  let sent = 0
  const backend = useBackend({
    'GET /quantum/card/catalogue': { data: [{ cardInfoId: 'c', name: '到访' }] },
    'GET /quantum/card/method/mine': { data: [{ templateId: '1', hasUse: true }] },
    'GET /quantum/card/template/1': () => ({ data: stored }),
    'POST /quantum/card/template/save': ({ data }) => {
      if (isStored) stored = data
      return sent++ ? {} : new Error('request:fail')
    },
  })
  onTestFinished(backend.end)
  const { tap } = mount(MyMethod, {}, '?isAdd=1')
  await tap('添加')
  await tap('到访')
  await tap('关闭')
  await tap('保存')
  await expect.poll(() => backend.toasts).toEqual(['网络开小差～'])
  await tap('保存')
  await expect.poll(() => backend.toasts).toContain('保存成功')
  expect(sent).toBe(times)
})

it('changes the method that it has created, though the answer was lost', async () => {
  let stored: Record<string, unknown> = {}
  const saves: unknown[] = []
  const backend = useBackend({
    'GET /quantum/card/catalogue': { data: ['到访', '成交'].map(name => ({ cardInfoId: name, name })) },
    'GET /quantum/card/method/mine': { data: [{ templateId: '1', hasUse: true }] },
    'GET /quantum/card/template/1': () => ({ data: stored }),
    'POST /quantum/card/template/save': ({ data }) => {
      stored = data
      saves.push(data.templateId)
      return saves.length > 1 ? {} : new Error('request:fail')
    },
  })
  onTestFinished(backend.end)
  const { tap } = mount(MyMethod, {}, '?isAdd=1')
  for (const card of ['到访', '成交']) {
    await tap('添加')
    await tap(card)
    await tap('关闭')
    await tap('保存')
    await expect.poll(() => backend.toasts.length).toBeGreaterThan(0)
  }
  await expect.poll(() => backend.toasts).toContain('保存成功')
  expect(saves).toEqual([undefined, '1'])
})
