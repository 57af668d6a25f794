/*
 * Drives the add page against a backend whose first save request fails, and records the template
 * id of each save to tell whether the retry updates the stored method or creates it.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import MyMethod from './myMethod.page.vue'

it.each([
  ['was stored', true, [undefined, '2'], 1],
  ['never arrived, beside an older one of that name', false, [undefined, undefined], 2],
])('stores a new method once whose first request %s', async (_, isStored, ids, taps) => {
  const mine = [{ templateId: '1', templateName: '我的方法' }]
  const saves: unknown[] = []
  const backend = useBackend({
    'GET /quantum/card/catalogue': { data: [{ cardInfoId: 'c', name: '到访' }] },
    'GET /quantum/card/method/mine': () => ({ data: [...mine] }),
    'POST /quantum/card/template/save': ({ data }) => {
      // Once stored, the method is in the list under id 2, so a single tap ends in a second
      // request for '2'. Otherwise the list holds only the older id 1, which must not be
      // overwritten.
      if (isStored) mine.push({ ...data, templateId: '2' })
      // `push` returns the new length: 1 fails the first save, 2 lets the next one succeed.
      return saves.push(data.templateId) > 1 ? {} : new Error('request:fail')
    },
  })
  onTestFinished(backend.end)
  const { tap } = mount(MyMethod, {}, '?isAdd=1')
  await tap('添加')
  await tap('到访')
  await tap('关闭')
  for (let tapped = 1; tapped <= taps; tapped++) {
    await tap('保存')
    await expect.poll(() => saves.length).toBeGreaterThanOrEqual(tapped)
    await expect.poll(() => backend.toasts.length).toBeGreaterThanOrEqual(tapped)
  }
  await expect.poll(() => backend.toasts).toContain('保存成功')
  expect(saves).toEqual(ids)
})
