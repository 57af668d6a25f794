/*
 * Checks the path from a rewrite to a saved quote: the popup takes over the text and scene,
 * refuses a text of more than 100 characters without altering it, and saves once the user has
 * shortened it.
 */
import { nextTick } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import QuotePopups from './QuotePopups.vue'

const quotes = '/vorane-audio/app/rhetoric/goldenQuotes'

it('creates a quote from a rewrite in its own scene, and never cuts a long one', async () => {
  // The codes start at -1, so scene '1' is 价格, the third entry.
  const sceneList = ['全部', '区位配套', '价格'].map((codeName, at) => ({ code: String(at - 1), codeName }))
  const backend = useBackend({ [`GET ${quotes}/getTabConfig`]: { data: { sceneList } } })
  onTestFinished(backend.end)
  const created = () => backend.requests.filter(({ path }) => path.endsWith('addUserDefinedGolden'))
  const { root, tap, view } = mount(QuotePopups, { isManager: true, sourceType: '0' })
  // 7 characters × 20 = 140, which is over the limit.
  const rewrite = '出门就是地铁。'.repeat(20)
  view.create({ goldenContent: rewrite, goldenScene: '1' })
  await nextTick()
  await tap('保存')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['最多输入100个字']))
  // The text is still whole and no request was sent.
  expect([root.querySelector('textarea')!.value, created()]).toEqual([rewrite, []])
  await typeInto(root.querySelector('textarea'), '出门就是地铁')
  await tap('保存')
  await vi.waitFor(() => expect(backend.toasts).toContain('保存成功'))
  expect(created()).toMatchObject([{ data: { goldenContent: '出门就是地铁', goldenScene: '1' } }])
})
