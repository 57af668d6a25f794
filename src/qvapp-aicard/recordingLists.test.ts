/*
 * Exercises `useRecordingBind` and `useRecordingList` against a fake backend, without their pages.
 * The bind tests fill the state through `recording.load`, `change` or `target`, tick visits with
 * `selectVisit` and read from the request log what `doBind` sent. Each test gets a new `backend`,
 * so answers scripted in one don't reach the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { withReread } from '@/composables/useReread'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useRecordingList } from './recordingCenter/useRecordingList'
import { useRecordingBind } from './useRecordingBind'

const visits = 'GET /ai-voice/visit/visit-list'
let backend: ReturnType<typeof useBackend>
// `void` makes the hook return undefined, because Vitest takes a function returned from
// `beforeEach` for a cleanup.
beforeEach(() => void (backend = useBackend({})))
afterEach(() => backend.end())

// Only a successful answer without rows on the tab `cur` leads to a new visit. `content: null`
// counts as no rows, whereas `data: null` and an error code say nothing about the visits.
it.each([
  ['cur', { data: { content: null, total: 0 } }, 1],
  ['false', { data: { content: [], total: 0 } }, 0],
  ['cur', { data: null }, 0],
  ['cur', { code: '500', msg: '服务异常' }, 0],
])('on the tab %s, the response %j leads to a new visit %i times', async (tab, response, times) => {
  backend.answers[visits] = response
  const onNoVisits = vi.fn()
  await useRecordingBind(onNoVisits).change(tab)
  expect(onNoVisits).toHaveBeenCalledTimes(times)
})

it('ignores the empty response of a tab that was left', async () => {
  const pending: ((response: object) => void)[] = []
  backend.answers[visits] = () => new Promise(resolve => pending.push(resolve))
  const onNoVisits = vi.fn()
  const bind = useRecordingBind(onNoVisits)
  const loads = [bind.change('cur'), bind.change('true')]
  await vi.waitFor(() => expect(pending).toHaveLength(2))
  // The tab in use answers first and the one that was left answers last. The late empty list must
  // neither replace row 7 nor report that there are no visits.
  pending[1]({ data: { content: [{ visit: { id: '7' } }], total: 1 } })
  pending[0]({ data: { content: [], total: 0 } })
  await Promise.all(loads)
  expect(bind.record.list).toMatchObject([{ id: '7' }])
  expect(onNoVisits).not.toHaveBeenCalled()
})

// The ids tell the sources apart: the string '5' comes from the visit's details, the number 5 from
// the list. In the second case the list's own row is moved to the front instead of appearing
// twice.
it.each([
  ['a bound visit that the list lacks', [{ visit: { id: 7 } }], ['5', 7]],
  [
    'a bound visit once, with what the list knows of it',
    [{ visit: { id: 7 } }, { visit: { id: 5 } }],
    [5, 7],
  ],
])('offers %s first, so that it can be replaced', async (_, content, offered) => {
  // The details end with an empty item, which must not become a visit of its own.
  Object.assign(backend.answers, {
    'GET /ai-voice/app/audio/detail': { data: { visitIds: ['5'] } },
    'POST /ai-voice/visit/detail-info': { data: [{ customerInfoVO: { visitId: '5', name: '周宁' } }, {}] },
    [visits]: { data: { content, total: content.length } },
  })
  const bind = useRecordingBind(() => {})
  await bind.recording.load('1')
  await vi.waitFor(() => expect(bind.visits.map(({ id }) => id)).toEqual(offered))
  expect(bind.isUnchanged()).toBe(true)
  // Selecting toggles: the bound '5' is unticked, '7' is ticked, and the request carries ['7']
  // alone. As the recording had a visit before, it goes out with `rebind: true`.
  bind.selectVisit('5')
  bind.selectVisit('7')
  expect(bind.isUnchanged()).toBe(false)
  await bind.doBind()
  expect(backend.requests.at(-1)!.data).toMatchObject({ visitIds: ['7'], rebind: true })
})

it('keeps a ticked visit in view on the other tabs, whose lists lack it', async () => {
  const bind = useRecordingBind(() => {})
  const open = (tab: string, id: string) => {
    // Replaced before each change of tab, so each list knows only its own visit. On the last tab 5
    // is still offered because it is ticked, while 7, which never was, is gone.
    backend.answers[visits] = { data: { content: [{ visit: { id } }], total: 1 } }
    return bind.change(tab)
  }
  await open('cur', '5')
  bind.selectVisit('5')
  await open('false', '7')
  expect(bind.visits.map(({ id }) => id)).toEqual(['5', '7'])
  await open('true', '9')
  expect(bind.visits.map(({ id }) => id)).toEqual(['5', '9'])
})

it('sends the same choice again after its answer got lost, on the same tab', async () => {
  const path = 'POST /ai-voice/audio/bind-visits'
  Object.assign(backend.answers, {
    'GET /ai-voice/app/audio/detail': { data: { visitIds: ['5'] } },
    [visits]: { data: { content: [{ visit: { id: '5' } }, { visit: { id: '7' } }], total: 2 } },
    [path]: new Error('request:fail'),
  })
  const { result: bind } = mountSetup(() => useRecordingBind(() => {}))
  await bind.recording.load('1')
  await bind.change('false')
  bind.selectVisit('5')
  bind.selectVisit('7')
  // Kept for a comparison by identity: another object in `recording.data` shows that the recording
  // was read again after the failed bind.
  const { data } = bind.recording
  // This bind is meant to fail, so its rejection is dropped and the test goes on to the second
  // try.
  await withReread(() => bind.doBind()).catch(() => {})
  await vi.waitFor(() => expect(bind.recording.data).not.toBe(data))
  delete backend.answers[path]
  await bind.doBind()
  // The reread still reports visit 5 as bound, yet the ticks made before it must survive, so ['7']
  // is sent.
  expect(backend.requests.at(-1)!.data).toMatchObject({ visitIds: ['7'], rebind: true })
  expect(bind.cur).toBe('false')
})

// Missing details and a 404 both end in a row with a placeholder name. Without that row the user
// could not untick the visit.
it.each([
  ['has no card', { data: [{}] }],
  ['is gone', { code: '404', msg: '来访单不存在' }],
])('shows a bound visit that %s, so that it can be unticked', async (_, answer) => {
  backend.answers['GET /ai-voice/app/audio/detail'] = { data: { visitIds: ['5'] } }
  backend.answers['POST /ai-voice/visit/detail-info'] = answer
  const bind = useRecordingBind(() => {})
  await bind.recording.load('1')
  await vi.waitFor(() =>
    expect(bind.visits).toMatchObject([{ id: '5', customer: { name: '已绑定的来访单' } }]),
  )
})

// Unlike the 404 above, a 500 doesn't show that the visit is gone, so loading fails with the
// server's message and no placeholder is offered.
it('does not open without the bound visits, which would be sent along unseen', async () => {
  backend.answers['GET /ai-voice/app/audio/detail'] = { data: { visitIds: ['5'] } }
  backend.answers['POST /ai-voice/visit/detail-info'] = { code: '500', msg: '服务异常' }
  const bind = useRecordingBind(() => {})
  await bind.recording.load('1')
  expect(bind.recording).toMatchObject({ status: 'failed', error: '服务异常' })
})

it('opens a new order for the salesperson whose recording it is', async () => {
  backend.answers['GET /ai-voice/app/audio/detail'] = { data: { userId: '2' } }
  const bind = useRecordingBind(() => {})
  await bind.recording.load('1')
  const move = vi.fn(async () => ({ ok: true }))
  await bind.toCreateCustomer(move)
  // The word boundaries accept `id=2` anywhere in the query but reject `userid=2` and `id=20`.
  expect(move).toHaveBeenCalledWith(expect.stringMatching(/visitorOrder\/next\?.*\bid=2\b/))
})

it('replaces the visits of a bind that got no answer', async () => {
  const path = 'POST /ai-voice/audio/bind-visits'
  const bind = useRecordingBind(() => {})
  backend.answers[path] = new Error('offline')
  Object.assign(bind.target, { audioId: '1', visitIds: ['5'] })
  await expect(bind.doBind()).rejects.toBeTruthy()
  delete backend.answers[path]
  // The failed request may have been stored although no answer came. The next one therefore has to
  // replace, and `rebind` turns from false to true without a new load.
  bind.target.visitIds = ['6']
  await bind.doBind()
  expect(backend.requests.map(({ data }) => data)).toMatchObject([
    { visitIds: ['5'], rebind: false },
    { visitIds: ['6'], rebind: true },
  ])
})

// Each case spoils one field of an otherwise valid first page: a page number that wasn't asked
// for, missing rows, or a size that isn't whole.
it.each([{ page: 2 }, { records: null }, { size: 1.5 }])(
  'the centre keeps its rows and stops paging after a first page with %j',
  async breach => {
    // With 30 recordings and a size of 1, more pages remain (1 × 1 < 30). The false from
    // `loadNextPage` thus comes from the error message, not from the end of the list.
    const page = { records: [{ audioId: '1' }], total: 30, page: 1, size: 1 }
    const { record, errorMessage, loadFirstPage, loadNextPage } = useRecordingList()
    backend.answers['POST /vorane-audio/app/audios/page'] = { data: page }
    await loadFirstPage()
    backend.answers['POST /vorane-audio/app/audios/page'] = { data: { ...page, ...breach } }
    await loadFirstPage({ businessScene: 'meeting' })
    expect([record.list.length, errorMessage.value, loadNextPage()]).toEqual([
      1,
      '录音中心加载失败，请稍后重试',
      false,
    ])
  },
)
