/*
 * Mounts the essay pages against a fake backend and checks what happens when answers come late or
 * pages are left early. Several tests keep a response open through a stored `done` callback and
 * release it after the user has moved on. Others change the data behind the backend and then wait
 * for a list to reload by itself.
 */
import { nextTick } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { hidePage, showPage, takesBack } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { commitEssays, submitEssayStudy } from './api/essay'
import EssayList from './essayList.page.vue'
import InputEssay from './inputEssay.page.vue'
import MyEssay from './myEssay.page.vue'

it('keeps the essay that is opened while the one before is still being saved', async () => {
  // Replaced when the edit request arrives; calling it then lets the server answer.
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
  // Opens the second essay while the save of the first is still open. Its late success may show a
  // toast, but must not close or refill this editor.
  await tap('点击编辑', 1)
  saved()
  await vi.waitFor(() => expect(backend.toasts).toEqual(['保存成功']))
  await nextTick()
  expect(root.querySelector('textarea')?.value).toBe('乙')
})

it('never cuts a long essay without a word', async () => {
  // One character over the limit of 500. The text must stay whole in the field, with a toast and
  // without a request.
  const essay = '近'.repeat(501)
  const backend = useBackend({
    'POST /ai-voice/app/essay/contribute/page': { data: { content: [{ essayId: '1', essay, status: 0 }] } },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(MyEssay)
  await tap('点击编辑')
  await tap('保存')
  await vi.waitFor(() => expect(backend.toasts).toEqual(['最多输入500字']))
  expect(root.querySelector('textarea')!.value).toBe(essay)
  expect(backend.paths()).not.toContain('POST /ai-voice/app/essay/contribute/edit')
})

it('stores the newest text when an essay is edited again while the edit before is being saved', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // Each waiting edit adds a callback that stores its text when called, so `stored` shows the
  // order in which the server handled the edits.
  const arrivals: (() => void)[] = []
  const stored: string[] = []
  const backend = useBackend({
    'POST /ai-voice/app/essay/contribute/page': {
      data: { content: [{ essayId: '1', essay: '甲', status: 0 }], totalPages: 1 },
    },
    'POST /ai-voice/app/essay/contribute/edit': ({ data }) =>
      new Promise(done => arrivals.push(() => (stored.push(data.essay), done({})))),
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(MyEssay)
  for (const text of ['乙', '丙']) {
    await tap('点击编辑')
    await typeInto(root.querySelector('textarea'), text)
    await tap('保存')
    await vi.advanceTimersByTimeAsync(2000)
    // Closes the editor while the first save is still open, so the same essay can be edited again.
    // After the second edit it stays as it is.
    if (text === '乙') await tap('取消')
  }
  // The newest request arrives first.
  for (let saves = 0; saves < 2; saves++) {
    // Takes the latest waiting request. If both were on their way, 丙 would be stored first and 乙
    // would overwrite it. The expected order therefore needs the second request to wait for the
    // first.
    arrivals.pop()?.()
    await vi.advanceTimersByTimeAsync(0)
  }
  expect(stored).toEqual(['乙', '丙'])
})

it('lists contributed essays although their page was left before they were stored', async () => {
  let stored = () => {}
  // Each list response gets a copy, so an essay pushed later can't slip into one that was already
  // delivered.
  const content: object[] = []
  const backend = useBackend({
    'GET /ai-voice/essayCollect/speech/essays': { data: [{ speechId: '1', speechName: '区位' }] },
    'POST /ai-voice/app/essay/contribute/page': () => ({ data: { content: [...content] } }),
    'POST /ai-voice/essayCollect/commit': () => new Promise(done => (stored = () => done({}))),
  })
  onTestFinished(backend.end)
  const { root: list } = mount(MyEssay)
  const { root, tap, unmount } = mount(InputEssay)
  await vi.waitFor(() => expect(root.querySelector('textarea')).toBeTruthy())
  await typeInto(root.querySelector('textarea'), '离地铁近')
  await tap('提交')
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /ai-voice/essayCollect/commit'))
  // The form is gone before the commit is answered, so the reload can't depend on it. The list
  // stays mounted and has to hear of the commit itself.
  unmount()
  content.push({ essayId: '1', essay: '离地铁近', status: 0 })
  stored()
  await vi.waitFor(() => expect(list.textContent).toContain('离地铁近'))
})

it('loads the list once when the user comes back from a commit', async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const { page } = mount(MyEssay)
  hidePage(page)
  // Requests up to here belong to the first load and are cut off below.
  const before = backend.requests.length
  await commitEssays([])
  showPage(page)
  await nextTick()
  // Both the commit event and the return to the page are reasons to reload. Together they must
  // lead to one request for the counts and one for the list.
  expect(backend.paths().slice(before)).toEqual([
    'POST /ai-voice/essayCollect/commit',
    'POST /ai-voice/app/essay/contribute/stat',
    'POST /ai-voice/app/essay/contribute/page',
  ])
})

it('shows as learned an essay whose page was left before the reading was stored', async () => {
  // Read anew for each request, so the learned state can reach the page only through a reload.
  let studyStatus = 0
  const backend = useBackend({
    'POST /ai-voice/app/essay/page': () => ({
      data: { content: [{ essayId: '1', essay: '近', studyStatus }] },
    }),
  })
  onTestFinished(backend.end)
  const { root } = mount(EssayList)
  await vi.waitFor(() => expect(root.textContent).toContain('未学'))
  studyStatus = 1
  await submitEssayStudy({ essayId: '1', fileId: '2', duration: 9 })
  await vi.waitFor(() => expect(root.textContent).toContain('已学'))
})

it("closes an open filter menu with the phone's back key", async () => {
  const backend = useBackend()
  onTestFinished(backend.end)
  const { page, root, tap } = mount(MyEssay)
  await tap('全部状态')
  // True means that the page used up the key to close the menu. Once it is closed, the next press
  // is no longer held back.
  expect(takesBack(page)).toBe(true)
  await nextTick()
  expect(root.querySelector('[role="listbox"]')).toBeNull()
  expect(takesBack(page)).toBe(false)
})
