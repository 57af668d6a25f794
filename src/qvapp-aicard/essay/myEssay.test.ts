import { nextTick } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import InputEssay from './inputEssay.page.vue'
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

it.each([
  ['were stored', '区位', 1],
  ['never arrived', '户型', 2],
])(
  'contributes essays once when their first commit got no answer and they %s',
  async (_, speechName, times) => {
    const commit = 'POST /ai-voice/essayCollect/commit'
    const backend = useBackend({
      'GET /ai-voice/essayCollect/speech/essays': { data: [{ speechId: '1', speechName: '区位' }] },
      'POST /ai-voice/app/essay/contribute/page': { data: { content: [{ speechName, essay: '离地铁近' }] } },
      [commit]: new Error('lost'),
    })
    onTestFinished(backend.end)
    const { root, tap } = mount(InputEssay)
    await vi.waitFor(() => expect(root.querySelector('textarea')).toBeTruthy())
    await typeInto(root.querySelector('textarea'), '离地铁近')
    await tap('提交')
    await vi.waitFor(() => expect(backend.toasts).toHaveLength(1))
    delete backend.answers[commit]
    await tap('提交')
    await vi.waitFor(() => expect(root.textContent).toContain('感谢贡献'))
    expect(backend.paths().filter(path => path === commit)).toHaveLength(times)
  },
)
