import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import NodePopup from './components/NodePopup.vue'

const path = 'POST /ai-voice/standard/rhetoric/comments'
const list = 'GET /ai-voice/out/standard/rhetoric/comments'
const comment = (id: string, userId: string) => ({ id, userId, content: '说得好' })
const lost = new Error('offline')
const openPage = () => mount(NodePopup, { infoId: '1', userId: '1', isOutside: false })

it.each([
  ['the own comment is new in the list', { data: [comment('4', '1')] }, [comment('5', '1')], 1],
  ['only a colleague’s like it is new', { data: [] }, [comment('5', '2')], 2],
  ['the list was unknown and holds an older one like it', lost, [comment('4', '1')], 2],
])('after a lost answer, when %s', async (_, before, after, times) => {
  const backend = useBackend({ [list]: before, [path]: lost })
  onTestFinished(backend.end)
  let page = openPage()
  const send = async () => {
    const { length } = backend.toasts
    await typeInto(page.root.querySelector('textarea'), '说得好')
    await page.tap('发送')
    await vi.waitFor(() => expect(backend.toasts.length).toBeGreaterThan(length))
  }
  async function open(id: string) {
    const { length } = backend.requests
    page.view.showpop({ id }, '区位')
    await vi.waitFor(() =>
      expect(
        backend.requests
          .slice(length)
          .map(one => one.path)
          .join(),
      ).toContain('/comments'),
    )
    await vi.waitFor(() => expect(page.root.querySelector('.skeleton')).toBeNull())
  }
  await open('7')
  await send()
  // The comment waits in the field of the next page.
  page.unmount()
  page = openPage()
  delete backend.answers[path]
  backend.answers[list] = { data: after }
  // A comment on another passage says nothing about this one.
  await open('8')
  await send()
  await open('7')
  await send()
  expect(backend.toasts.at(-1)).toBe('评论成功')
  const sent = backend.requests.filter(one => `${one.method} ${one.path}` === path)
  expect(sent.filter(({ data }) => data.contextId === '7')).toHaveLength(times)
})

it('forgets a comment that was saved after the user had gone to another project', async () => {
  const inProject = (id: string) => {
    setLoginInfoSync({ userinfo: { phone: '1' }, tenant: { id: '1' } } as never)
    setEstateInfoSync({ id })
  }
  let answer = (_: object) => {}
  const backend = useBackend({ [path]: () => new Promise(resolve => (answer = resolve)) })
  onTestFinished(backend.end)
  const openPassage = async () => {
    const page = openPage()
    page.view.showpop({ id: '9' }, '区位')
    await nextTick()
    return { ...page, field: page.root.querySelector('textarea')! }
  }
  inProject('1')
  const { field, tap, unmount } = await openPassage()
  await typeInto(field, '说得好')
  await tap('发送')
  await vi.waitFor(() => expect(backend.paths()).toContain(path))
  unmount()
  inProject('2')
  answer({})
  await vi.waitFor(() => expect(backend.toasts).toContain('评论成功'))
  inProject('1')
  expect((await openPassage()).field.value).toBe('')
})
