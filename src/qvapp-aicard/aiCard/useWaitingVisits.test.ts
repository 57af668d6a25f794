import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import VirtualItem from '../components/VirtualItem.vue'
import type { HintOptions, HintPopup, HintType } from './control/hints'
import { onVirtualListItem, useWaitingVisits } from './useWaitingVisits'
import WaitingPage from './virtual-visit-list-hutong.page.vue'

// The first column is the popup's type when the answer arrives, the second what it must be
// afterwards. A popup that was closed ('') or now explains another reception must keep its type.
it.each<[HintType | '', HintType | '']>([
  ['not-synced', 'connect-success'],
  ['', ''],
  ['not-associated', 'not-associated'],
])('with "%s" on show, a finished connection check shows "%s"', async (meanwhile, shown) => {
  const backend = useBackend({ 'GET /ai-voice/app/visit/manager/wifi-status': { data: { onlineStatus: 1 } } })
  onTestFinished(() => backend.end())
  let options = {} as HintOptions
  let type: HintType | '' = ''
  const hint = {
    open: (given: HintOptions) => ((options = given), (type = given.type)),
    getType: () => type,
    editType: (now: HintType) => (type = now),
  } as unknown as HintPopup
  // `onNegative` is passed in the 'not-synced' branch alone, so the entry needs `syncAudio` 1, no
  // recording and a provider whose badge is not reached by Wi-Fi.
  onVirtualListItem({ id: '1', syncAudio: 1 }, 'minglue', hint)
  const checked = options.onNegative!()
  // The check has run up to its first `await` and still waits for the answer, so this change falls
  // between request and answer.
  type = meanwhile
  await checked
  expect(type).toBe(shown)
})

// A badge without Wi-Fi (0) turns `syncAudio` into 1, one with Wi-Fi (1) into 2. Row 3 alone is
// relabelled, since the other two have a recording.
it.each([
  [0, '无录音'],
  [1, '同步中'],
])(
  'shows the length of recordings that have arrived, with the badge’s Wi-Fi at %i',
  async (wifi, missing) => {
    // 62,000 ms are 62 seconds, drawn as 00:01:02.
    const arrived = { mateAudioId: '7', duration: 62_000 }
    const content = [
      { id: '1', ...arrived, syncAudio: 0 },
      { id: '2', ...arrived, syncAudio: 1 },
      { id: '3', mateAudioId: '0' },
    ]
    const backend = useBackend({ 'GET /ai-voice/app/visit/waiting-audio/page': { data: { content } } })
    onTestFinished(() => backend.end())
    const { record, updateRecordList } = useWaitingVisits('badge', 3)
    await record.reset()
    updateRecordList(wifi)
    const texts = record.list.map(
      info => mount(VirtualItem, { info, tag: 1 }).root.querySelector('.status')?.textContent,
    )
    expect(texts).toEqual(['00:01:02', '00:01:02', missing])
  },
)

// These codes are texts, where `updateRecordList` writes numbers; both must lead to the same
// drawing. The code '5' is checked by its spinner instead of a status text.
it('reads the state of a recording that comes as a text', () => {
  const [missing, arrived, syncing, loading] = ['0', '1', '2', '5'].map(syncAudio => {
    const info = { id: '1', mateAudioId: syncAudio === '1' ? '7' : '0', duration: 62_000, syncAudio }
    return mount(VirtualItem, { info, tag: 1 }).root
  })
  const texts = [missing, arrived, syncing].map(root => root.querySelector('.status')!.textContent)
  expect(texts).toEqual(['00:01:02', '00:01:02', '同步中'])
  expect(loading.querySelector('.van-loading')).toBeTruthy()
})

it('ignores a second reception while the first is still being ignored, and each only once', async () => {
  // Keeps the resolver of a request, so that the ignores stay pending until the test answers them.
  const done: ((answer: object) => void)[] = []
  const ignore = 'PUT /ai-voice/app/visit/waiting-audio/ignore'
  const backend = useBackend({ [ignore]: () => new Promise(resolve => done.push(resolve)) })
  onTestFinished(() => backend.end())
  const { onIgnore } = useWaitingVisits('badge', 3)
  const taps = ['1', '1', '2'].map(id => onIgnore({ id }))
  // Two requests for three taps: the repeated tap on '1' is dropped, while '2' does not wait for
  // '1'.
  await vi.waitFor(() => expect(done).toHaveLength(2))
  done.forEach(answer => answer({}))
  await Promise.all(taps)
  // Leaves out whatever rebuilding the list may request.
  const sent = backend.requests.filter(({ method }) => method === 'PUT')
  expect(sent.map(({ data }) => data.id)).toEqual(['1', '2'])
})

it('takes no tap on rows that have just moved up to an ignored one', async () => {
  // The handlers read this variable when they are called, so the reload after the ignore gets the
  // shortened list.
  let content = ['林晓', '陶然', '周宁'].map(audioName => ({ id: audioName, audioName }))
  const path = '/ai-voice/app/virtually/visit'
  const backend = useBackend({
    [`POST ${path}/record`]: () => ({ data: { content } }),
    [`PUT ${path}/ignore-audio`]: () => ((content = content.slice(1)), {}),
  })
  onTestFinished(() => backend.end())
  // With fake timers, `vi.waitFor` moves the clock on between its checks, which takes the test
  // through the 500 ms of `settleMs` without real waiting.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { root, tap } = mount(WaitingPage)
  const rows = () =>
    [...root.querySelectorAll<HTMLElement>('.virtual-item')].map(
      row => row.querySelector('.name')!.textContent + (row.inert ? ' inert' : ''),
    )
  await vi.waitFor(() => expect(rows()).toEqual(['林晓', '陶然', '周宁']))
  await tap('忽略')
  // Both remaining rows have moved up by one place, so both refuse taps until the settling time is
  // over.
  await vi.waitFor(() => expect(rows()).toEqual(['陶然 inert', '周宁 inert']))
  await vi.waitFor(() => expect(rows()).toEqual(['陶然', '周宁']))
})

it('keeps the place in a long list after one is ignored, and ignores all only once that is confirmed', async () => {
  let ids = Array.from({ length: 60 }, (_, at) => `${at + 1}`)
  const path = '/ai-voice/app/visit/waiting-audio'
  const backend = useBackend({
    // Pages count from 1: page 2 of 20 gives `slice(20, 40)`, the ids 21 to 40.
    [`GET ${path}/page`]: ({ data: { page } }) => ({
      data: { content: ids.slice(page * 20 - 20, page * 20).map(id => ({ id })), total: ids.length },
    }),
    [`PUT ${path}/ignore`]: ({ data }) => ((ids = ids.filter(id => id !== data.id)), {}),
  })
  onTestFinished(() => backend.end())
  // Answers "no" to the question, so that no ignore-all request may follow.
  const ask = vi.fn(async (_: object) => false)
  onTestFinished(standIn('dialogs', { ask }))
  const { record, onIgnore, onIgnoreAll } = useWaitingVisits('badge', 20)
  await record.reset()
  await record.loadMore()
  await onIgnore({ id: '32' })
  // `ids` has lost 32 by now, so the 40 rows are 1 to 41 without it: both loaded pages are kept
  // and filled up from the third.
  expect(record.list.map(({ id }) => id)).toEqual(ids.slice(0, 40))
  const sent = backend.requests.length
  await onIgnoreAll()
  // The question must name the new total, 60 less the one ignored, not the 40 loaded rows.
  expect(JSON.stringify(ask.mock.calls)).toContain('59')
  expect(backend.requests).toHaveLength(sent)
})
