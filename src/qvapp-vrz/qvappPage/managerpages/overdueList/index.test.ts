/*
 * Checks that a slow reload of the overdue list does not wipe out a tag bound in the meantime. The
 * reload's answer is held back until the binding has been sent, and the row must still show the
 * tag afterwards.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import OverdueList from './index.page.vue'

vi.mock('virtua/vue', () => ({
  // Renders each item through the slot, so the rows are in the DOM without any measuring or
  // scrolling.
  Virtualizer: (props: any, { slots }: any) => props.data.map((item: unknown) => slots.default({ item })),
}))

it('keeps a tag that was saved while the list was on its way', async () => {
  saveAuthConfig({ user: { currentRoleCode: 'XSJL' } as any })
  const tree = [{ tagName: '关注', childrenTags: [{ tagId: '1', tagName: '学区' }] }]
  const customer = { oppId: '5', cusId: '6', name: '林晓', tagList: [] as typeof tree }
  let arrive = () => {}
  const lists = vi.fn(async () => {
    // Copied before the wait, so the second answer still carries the empty tag list although
    // `/bind-tag` has changed the customer since.
    const data = [{ ...customer }]
    if (lists.mock.calls.length > 1) await new Promise<void>(done => (arrive = done))
    return { data, totalPages: 1 }
  })
  const sent = answerWith({
    '/manage/expired-cus': lists,
    '/single-info': () => ({ ...customer }),
    '/tag-tree': tree,
    '/bind-tag': () => void (customer.tagList = tree),
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { page, root, tap } = mount(OverdueList, {}, '?overdueType=overdue')
  page.scroller.value = root.firstElementChild as HTMLElement
  await expect.poll(() => root.textContent).toContain('林晓')
  // Starts the second load, which stays open until `arrive` is called.
  const loaded = page.hooks.pullDown[0]()
  await tap('更多')
  await tap('标签')
  await tap('学区')
  await tap('确定')
  await expect.poll(() => sent('/bind-tag')).toHaveLength(1)
  arrive()
  await loaded
  await expect.poll(() => root.querySelector('.customer-item')?.textContent).toContain('学区')
})
