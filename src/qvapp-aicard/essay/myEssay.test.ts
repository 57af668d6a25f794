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
  ['were stored', { status: 0 }, '', [['离地铁近']]],
  ['never arrived', { speechName: '户型' }, '', [['离地铁近'], ['离地铁近']]],
  ['were only rejected earlier', { status: 2 }, '', [['离地铁近'], ['离地铁近']]],
  ['were stored before one was added', { status: 0 }, '近学校', [['离地铁近'], ['', '近学校']]],
])(
  'contributes essays once when their first commit got no answer and they %s',
  async (_, record, added, essays) => {
    const commit = 'POST /ai-voice/essayCollect/commit'
    const backend = useBackend({
      'GET /ai-voice/essayCollect/speech/essays': { data: [{ speechId: '1', speechName: '区位' }] },
      'POST /ai-voice/app/essay/contribute/page': {
        data: { content: [{ speechName: '区位', essay: '离地铁近', ...record }] },
      },
      [commit]: new Error('lost'),
    })
    onTestFinished(backend.end)
    const { root, tap } = mount(InputEssay)
    await vi.waitFor(() => expect(root.querySelector('textarea')).toBeTruthy())
    await typeInto(root.querySelector('textarea'), '离地铁近')
    await tap('提交')
    await vi.waitFor(() => expect(backend.toasts).toHaveLength(1))
    delete backend.answers[commit]
    if (added) {
      await tap('再写一篇')
      await typeInto(root.querySelectorAll('textarea')[1], added)
    }
    await tap('提交')
    await vi.waitFor(() => expect(root.textContent).toContain('感谢贡献'))
    const commits = backend.requests.filter(({ path }) => commit.endsWith(path))
    expect(commits.map(({ data }) => data.essayCollectCommitInfos[0].essayList)).toEqual(essays)
  },
)
