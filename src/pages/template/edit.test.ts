/*
 * Mounts the editor page and the page for intent levels against a simulated backend, with device
 * features such as dialogs, media and uploads replaced. The tests act through taps and typing,
 * then read the result from the DOM or from what the page says about going back. Whatever a test
 * replaces is put back when it finishes.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { takesBack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import EditTemplate from './edit.page.vue'
import IntentLevels from './intent-level-config.page.vue'
import { saveIntentLevelConfigInput } from './utils/intentLevelConfig'

it('shows the default text when the template was restored without an answer', async () => {
  // Shared by both routes: the restore changes the name and then fails as a request. The new name
  // can therefore reach the page only through another request for the detail.
  let templateName = '自己的摘要'
  const backend = useBackend({
    'GET /template-center/api/template/general/detail': () => ({
      data: { id: '1', templateName, llm: '总结' },
    }),
    'POST /template-center/api/template/general/restore-default': () => (
      (templateName = '默认摘要'),
      new Error('request:fail')
    ),
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { root, tap } = mount(EditTemplate, {}, '/edit?id=1&type=general&isCanSupport=true')
  // Looks the input up anew on every call, since it may not be there before the template has
  // loaded.
  const name = () => root.querySelector('input')?.value
  await vi.waitFor(() => expect(name()).toBe('自己的摘要'))
  await tap('恢复默认')
  await vi.waitFor(() => expect(name()).toBe('默认摘要'))
})

it('takes the name from a photo, unless one was typed', async () => {
  // Each request takes the next title. The first ends in a line break to show that names are
  // trimmed, and the third must lose against the typed name.
  const titles = ['合同摘要\n', '报价摘要', '会议摘要']
  const backend = useBackend({
    'GET /template-center/photo/describe': () => ({ data: { title: titles.shift() } }),
  })
  const uploaded = { status: 200, data: { code: '0', data: { url: 'u' } } }
  const putBack = [
    standIn('media', { choosePictures: async () => [{ path: 'p' }] }),
    standIn('http', { upload: () => Object.assign(Promise.resolve(uploaded), { abort() {} }) }),
  ]
  onTestFinished(() => [...putBack, backend.end].forEach(end => end()))
  const { root, tap } = mount(EditTemplate, {}, '/edit?source=photo')
  const name = root.querySelector('input')!
  const names: string[] = []
  // The first round replaces the default name, the second the name from the first photo. In the
  // third a name is typed beforehand and has to stay.
  for (const typed of ['', '', '我的摘要']) {
    if (typed) await typeInto(name, typed)
    const left = titles.length
    await tap('拍照或上传图片')
    // A shorter list proves that this round's request was answered. The timeout after it lets the
    // pending promise steps run before the name is read.
    await vi.waitFor(() => expect(titles).toHaveLength(left - 1))
    await new Promise(resolve => setTimeout(resolve))
    names.push(name.value)
  }
  expect(names).toEqual(['合同摘要', '报价摘要', '我的摘要'])
})

it('leaves unchanged intent levels without a question, though some show only after the limits', async () => {
  const backend = useBackend({
    'GET /template-center/api/template/customer-intent/level/count/limit': { data: { maxCount: 7 } },
  })
  onTestFinished(backend.end)
  const intentLevelConfigs = ['A', 'B', 'F'].map(level => ({ level, enabled: true }))
  saveIntentLevelConfigInput({ templateId: '1', readonly: false, intentLevelConfigs })
  const { page, root } = mount(IntentLevels)
  // Waits for all three levels, as some appear only once the limits have arrived. Asking earlier
  // would not test whether their late arrival counts as a change.
  await vi.waitFor(() => expect(root.querySelectorAll('[aria-checked="true"]')).toHaveLength(3))
  expect(takesBack(page)).toBe(false)
  // The counterpart: a real change has to make the page hold the user back.
  root.querySelector<HTMLElement>('[role="switch"]')!.click()
  expect(takesBack(page)).toBe(true)
})
