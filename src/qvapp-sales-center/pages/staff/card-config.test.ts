import { expect, it, onTestFinished } from 'vitest'
import { usePageAnswer } from '@/composables/usePageAnswer'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import CardConfig from './card-config.page.vue'

it('tells the list whose card has changed although the user has left before the answer', async () => {
  const path = '/staff/app/sales-center/staff/5/card-config'
  let answer = () => {}
  const backend = useBackend({
    [`GET ${path}`]: { data: { metricCodes: ['a'] } },
    [`POST ${path}`]: () => new Promise(done => (answer = () => done({}))),
  })
  onTestFinished(backend.end)
  const heard: string[] = []
  mountSetup(() => usePageAnswer<string>('staffCardConfigSaved', id => heard.push(id), 'returnEventKey'))
  const { tap, unmount } = mount(CardConfig, {}, '?targetUserId=5&returnEventKey=staffCardConfigSaved:0')
  await tap('保存')
  await expect.poll(() => backend.paths()).toContain(`POST ${path}`)
  unmount()
  answer()
  await expect.poll(() => heard).toEqual(['5'])
})
