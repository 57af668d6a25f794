/*
 * Runs the comment popup against a fake backend to check two things: a lost answer must not lead
 * to a doubled comment, and a draft must not come back once its comment was saved. Both tests open
 * the popup through showpop, type, send and then watch the toasts and the recorded requests.
 */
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
  ['was stored', '1', 0],
  ['never arrived', '', 1],
  ["never arrived, but a colleague's like it did", '2', 1],
])('stores a comment once beside an older one when its answer was lost and it %s', async (_, by, repeats) => {
  // The older comment has the same author and text as the new one, so finding that text in the
  // list does not prove that the new one was stored.
  const comments = [comment('4', '1')]
  const backend = useBackend({
    [list]: () => ({ data: [...comments] }),
    // The comma expression first stores the comment if `by` names an author, then answers with the
    // error either way. The popup can learn what happened only from the list.
    [path]: () => (by && comments.push(comment('5', by)), lost),
  })
  onTestFinished(backend.end)
  const { root, tap, view } = openPage()
  view.showpop({ id: '7' }, '区位')
  await vi.waitFor(() => expect(root.textContent).toContain('说得好'))
  await typeInto(root.querySelector('textarea'), '说得好')
  await tap('发送')
  await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe(repeats ? '网络开小差～' : '评论成功'))
  // With the failing handler gone, a second send can succeed.
  delete backend.answers[path]
  if (repeats) await tap('发送')
  await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe('评论成功'))
  // One request when the stored comment was recognised, two when the user had to send again.
  expect(backend.paths().filter(one => one === path)).toHaveLength(1 + repeats)
})

it('forgets a comment that was saved after the user had gone to another project', async () => {
  const inProject = (id: string) => {
    setLoginInfoSync({ userinfo: { phone: '1' }, tenant: { id: '1' } } as never)
    setEstateInfoSync({ id })
  }
  // Keeps the resolver of the pending request, so the test decides when the answer arrives: here
  // after the popup is unmounted and the project has changed.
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
  // Back in the first project, where the draft was typed, the field must be empty although the
  // answer came while the second was current.
  inProject('1')
  expect((await openPassage()).field.value).toBe('')
})
