import { nextTick } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import MyEssay from './myEssay.page.vue'

it('keeps the essay that is opened while the one before is still being saved', async () => {
  let saved = () => {}
  const backend = useBackend({
    'POST /ai-voice/app/essay/contribute/page': {
      data: { content: ['甲', '乙'].map(essay => ({ essayId: essay, essay, status: 0 })), totalPages: 1 },
    },
    'POST /ai-voice/app/essay/contribute/edit': () => new Promise(done => (saved = () => done({}))),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(MyEssay)

  await tap('点击编辑')
  await tap('保存')
  await tap('取消')
  await tap('点击编辑', 1)
  saved()
  await vi.waitFor(() => expect(backend.toasts).toEqual(['保存成功']))
  await nextTick()
  expect(root.querySelector('textarea')?.value).toBe('乙')
})
