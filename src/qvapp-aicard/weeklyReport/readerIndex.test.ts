/*
 * Mounts the reader page over a stubbed backend and checks what it shows when requests fail, get
 * lost or overlap. The push and save tests keep the server's state in local variables that the
 * stubbed routes change, so the page's text can be compared with what was really stored. The visit
 * tests match the text of title, count and failure message in their order on the page.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { takesBack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { setLoginInfoSync, setToken } from '@/qv-base/utils/store'
import ReaderIndex from './readerIndex.page.vue'

it('shows that the report was pushed although the push got no answer', async () => {
  setLoginInfoSync({ userinfo: { id: '1' } } as never)
  // Shared by two routes: the push changes it, and the next base-info request answers with a fresh
  // copy of its current state.
  const head = { estateName: '云栖', operateIfPush: false }
  const backend = useBackend({
    'GET /ai-voice/out/report/base-info': () => ({ data: { ...head } }),
    'GET /ai-voice/out/report/interpret': { data: [{ reportType: 1, remark: '来访增加', userId: '1' }] },
    'POST /ai-voice/app/report/push'() {
      // The push takes effect before its answer is lost, so the page can learn of it only by
      // asking for the base info again.
      head.operateIfPush = true
      return new Error('lost')
    },
  })
  onTestFinished(backend.end)
  const { root, tap } = mount(ReaderIndex, {}, '/qvapp-aicard/weeklyReport/readerIndex?reportId=7')
  await vi.waitFor(() => expect(root.textContent).toContain('未推送'))
  await tap('推送')
  await tap('立即推送')
  await vi.waitFor(() => expect(root.textContent).toContain('已推送'))
})

it('stores the newest text when a card is submitted again during a save', async () => {
  setLoginInfoSync({ userinfo: { id: '1' } } as never)
  let stored = ''
  // Each pending save leaves a callback here, and its text counts as stored only when the test
  // calls that callback.
  const arrivals: (() => void)[] = []
  const backend = useBackend({
    'GET /ai-voice/out/report/interpret': { data: [] },
    'POST /ai-voice/app/report/save/interpret': ({ data }) =>
      new Promise(done => arrivals.push(() => ((stored = data.remark), done({})))),
  })
  onTestFinished(backend.end)
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  const { page, root, tap } = mount(ReaderIndex, {}, '/qvapp-aicard/weeklyReport/readerIndex?reportId=7')
  async function submit(text: string) {
    await tap('填写解读')
    await vi.waitFor(() => expect(root.querySelector('textarea')).toBeTruthy())
    await typeInto(root.querySelector('textarea'), text)
    await tap('提交')
  }
  await submit('来访增加')
  await expect.poll(() => arrivals).toHaveLength(1)
  // Goes back while the first save is still pending, which closes the input so that a second text
  // can be entered.
  takesBack(page)
  await expect.poll(() => root.querySelector('textarea')).toBeNull()
  await submit('来访减少')
  // The newest request arrives first.
  for (let saves = 0; saves < 2; saves++) {
    await expect.poll(() => arrivals.length).toBeGreaterThan(0)
    // One turn of the event loop lets a second save join the list if the page sends it without
    // waiting for the first.
    await new Promise(done => setTimeout(done))
    // Taking the newest first would let "来访增加" overwrite "来访减少" if both saves were under way
    // together.
    arrivals.pop()!()
  }
  await expect.poll(() => backend.toasts).toEqual(['提交成功', '提交成功'])
  expect(stored).toBe('来访减少')
})

it("lists a card's visits while its figures fail", async () => {
  const backend = useBackend({
    'GET /ai-voice/out/visit-cus-page': { code: '500', msg: '服务繁忙' },
    'GET /ai-voice/out/visit-special-cus-page': {
      data: { content: [{ visit: { id: 1 }, customer: { name: '林晓' } }], total: 1 },
    },
  })
  onTestFinished(backend.end)
  const { root } = mount(ReaderIndex, {}, '/qvapp-aicard/weeklyReport/readerIndex?reportId=7')
  // The s flag lets the pattern run across line breaks, so the three texts need only follow each
  // other in this order.
  await vi.waitFor(() => expect(root.textContent).toMatch(/服务繁忙.*特殊到访客户 1.*林晓/s))
})

it('names no count for visits that failed to load', async () => {
  const backend = useBackend({
    'GET /ai-voice/out/visit-special-cus-page': { code: '500', msg: '服务繁忙' },
    'GET /ai-voice/out/visit-unbind-audio-page': { data: { content: [], total: 0 } },
  })
  onTestFinished(backend.end)
  const { root } = mount(ReaderIndex, {}, '/qvapp-aicard/weeklyReport/readerIndex?reportId=7')
  // The failure text must follow the title directly, with no number between, while the list that
  // loaded empty does show its 0.
  await vi.waitFor(() => expect(root.textContent).toMatch(/特殊到访客户服务繁忙.*未绑定录音 0/s))
})

it('leads back from a card whose report is gone, in place of a count of 0 above an empty list', async () => {
  setToken('signed in')
  setLoginInfoSync({ userinfo: { id: '1' } } as never)
  const gone = { code: '404', msg: '报告不存在或已过期' }
  const backend = useBackend({
    'GET /ai-voice/out/visit-cus-page': gone,
    'GET /ai-voice/out/visit-special-cus-page': gone,
  })
  onTestFinished(backend.end)
  const { root } = mount(ReaderIndex, {}, '/qvapp-aicard/weeklyReport/readerIndex?reportId=7')
  const card = () => root.querySelector('.report-card')?.textContent
  // The anchors require the message and the way back to be the card's whole text, so a leftover
  // title or count fails the test.
  await vi.waitFor(() => expect(card()).toMatch(/^报告不存在或已过期\s*返回$/))
})
