/*
 * Runs `useRecording` in a mounted app with fake timers and mocked audio and dialog modules, to
 * check how it loads, polls and renews a record. Requests for a record pile up in `asked` and stay
 * open until a test answers one by its index, so answers can come late or out of order. The index
 * counts first loads, polls and refreshes alike, in the order in which they were sent. The last
 * test mounts a page of its own, because it needs the hide and show hooks.
 */
import { createApp, nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as audioApi from '@/api/audioApi'
import type { AudioRecord } from '@/api/audioApi'
import * as dialogs from '@/platform/dialogs'
import { runHooks } from '@/platform/pages/stack'
import { mountSetup } from '@/qv-base/testing/mount'
import { appGlobalData } from '@/qv-base/utils/globalData'
import { provideVoiceDetail, type VoiceDetail } from './context'
import { emptyAudioRecord } from './state'
import { useRecording } from './useRecording'

// Vitest hoists these calls above the imports, so `useRecording` already receives the mocked
// functions.
vi.mock('@/api/audioApi')
vi.mock('@/platform/dialogs')

/** Every request for a record waits here until the test answers it. */
let asked: { id: string; answer(record: Partial<AudioRecord>): Promise<void> }[]
let detail: VoiceDetail
let leave: () => void

beforeEach(() => {
  vi.useFakeTimers()
  asked = []
  vi.mocked(audioApi.getAudioInfo).mockImplementation(
    ({ id }) =>
      new Promise(done =>
        asked.push({
          id: id!,
          async answer(record) {
            done({ code: '0', msg: '', data: { ...emptyAudioRecord(), id, ...record } as AudioRecord })
            // Advancing by zero lets the promise steps behind the answer run, so the record has
            // been applied when `answer` resolves.
            await vi.advanceTimersByTimeAsync(0)
          },
        }),
      ),
  )
  vi.mocked(audioApi.getAudioCard).mockResolvedValue({ code: '0', msg: '', data: {} })
  const app = createApp({
    setup() {
      detail = provideVoiceDetail()
      // `fetchInfo` and `getCard` call these two through the commands; the stub of the transcript
      // loader also counts its calls.
      detail.offer({ ...useRecording(), fetchAudioBaseText: vi.fn(async () => {}), handleAction() {} })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  leave = () => app.unmount()
  Object.assign(detail, { options: { sourceType: '1', id: '1,2' }, audioIds: ['1', '2'] })
})
afterEach(() => {
  leave()
  vi.useRealTimers()
})

/**
 * As long as `pollPeriod` in `useRecording`, so one call makes the next poll due.
 */
const passPeriod = () => vi.advanceTimersByTimeAsync(2000)

/**
 * `fetchInfo` cannot be awaited here, as it stays open until its request is answered. Status 0
 * means waiting, so `fetchAudioBase` moves it on to 1 and starts the poll, whose first request is
 * `asked[1]`.
 */
async function openWaiting() {
  void detail.commands.fetchInfo()
  await asked[0].answer({ status: 0 })
}

it('starts the transcription once and loads the transcript when it is there', async () => {
  await openWaiting()
  expect(detail.audioInfo.status).toBe(1)
  await passPeriod()
  await asked[1].answer({ status: 0 })
  await passPeriod()
  // The server still says 0 a second time, but `asked.hasStarted` is set by then and no second
  // start is sent.
  await asked[2].answer({ status: 0 })
  expect(audioApi.fetchAsr).toHaveBeenCalledTimes(1)
  // `fetchInfo` has already called the loader, so the transcript's arrival is measured as a
  // difference.
  const loads = vi.mocked(detail.commands.fetchAudioBaseText).mock.calls.length
  await passPeriod()
  await asked[3].answer({ status: 2 })
  await passPeriod()
  expect(detail.commands.fetchAudioBaseText).toHaveBeenCalledTimes(loads + 1)
  // One first load and three polls; status 2 ended the poll, so the last period brought no fifth
  // request.
  expect(asked).toHaveLength(4)
})

it('never asks again before an answer, and not after the page is closed', async () => {
  await openWaiting()
  // Ten periods pass with `asked[1]` unanswered, and the poll sends nothing more.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(asked).toHaveLength(2)
  leave()
  // Status 1 would keep a living poll going, so silence afterwards shows that closing the page
  // ended it.
  await asked[1].answer({ status: 1 })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(asked).toHaveLength(2)
})

it('drops the late answer to the recording before', async () => {
  await openWaiting()
  await passPeriod()
  detail.commands.stopPoll()
  detail.activeAudioIndex = 1
  void detail.commands.fetchInfo({ preserveCurrentTab: true })
  // `asked[1]` is the poll for the first recording and `asked[2]` the load of the second. They are
  // answered in reverse, so the outdated one comes last and would overwrite the name if it still
  // counted.
  await asked[2].answer({ status: 2, audioName: 'second' })
  await asked[1].answer({ status: 2, audioName: 'first' })
  expect(detail.audioInfo.audioName).toBe('second')
})

it('says that a recording was deleted, and stops', async () => {
  await openWaiting()
  await passPeriod()
  // The explicit undefined replaces the default duration, and `applyRecord` takes a record without
  // `durationInfo` as deleted.
  await asked[1].answer({ durationInfo: undefined })
  await passPeriod()
  expect(dialogs.showToast).toHaveBeenCalledWith('该录音已被删除')
  expect(detail.failure?.desc).toBe('该录音已被删除')
  expect(asked).toHaveLength(2)
})

it('replaces nulls of the response by empty values', async () => {
  void detail.commands.fetchInfo()
  // `applyRecord` filters nulls out before it spreads the answer over the empty record; otherwise
  // they would replace its objects.
  const nulls = { userInfo: null, deviceInfo: null, talkRatio: null, fileId: null } as never
  await asked[0].answer({ status: 2, ...(nulls as object) })
  const { userInfo, deviceInfo, talkRatio, fileId } = emptyAudioRecord()
  expect(detail.audioInfo).toMatchObject({ userInfo, deviceInfo, talkRatio, fileId })
})

it('goes on playing under the address that it has', async () => {
  void detail.commands.fetchInfo()
  await asked[0].answer({ status: 1, fileId: { id: 'f', url: '/f?sign=1' } })
  await passPeriod()
  // The file id is the same and only the signature differs, so the address in use is kept.
  await asked[1].answer({ status: 1, fileId: { id: 'f', url: '/f?sign=2' } })
  await nextTick()
  expect(detail.audioInfo.fileId.url).toBe('/f?sign=1')
  await passPeriod()
  void detail.commands.fetchRecord()
  // `asked[2]` is the poll's open request, so the refresh is `asked[3]`. `fetchRecord` takes the
  // new address even for the same file and leaves the poll's request valid.
  await asked[3].answer({ status: 1, fileId: { id: 'f', url: '/f?sign=3' } })
  expect(detail.audioInfo.fileId.url).toBe('/f?sign=3')
  // The poll that was under way goes on.
  await asked[2].answer({ status: 1, fileId: { id: 'f', url: '/f?sign=4' } })
  await passPeriod()
  await asked[4].answer({ status: 2 })
  expect(detail.audioInfo.status).toBe(2)
})

it('keeps the page when only a new address of the sound does not come', async () => {
  const failure = { type: 'fail' as const, desc: '网络异常', canRetry: true }
  // This load fails in a way that can be retried. Only then does `fetchRecord` clear the failure
  // and put back the address it had emptied.
  const load = async () => void (detail.failure = failure)
  detail.add('kinds', { id: 'staffVoice', when: () => true, load } as never)
  detail.audioInfo.fileId = { id: 'f', url: '/f' }
  await detail.commands.fetchRecord()
  expect([detail.failure, detail.audioInfo.fileId.url]).toEqual([undefined, '/f'])
})

it('shows the customer also when the first recording is left before it has loaded', async () => {
  const customer = { code: '0', msg: '', data: { visit: { visitId: 'v', cusName: '林晓' } } }
  vi.mocked(audioApi.getAudioCard).mockResolvedValue(customer)
  void detail.commands.fetchInfo()
  detail.activeAudioIndex = 1
  void detail.commands.fetchInfo({ preserveCurrentTab: true })
  await asked[0].answer({ status: 2 })
  // The first load was overtaken, so its end must not switch off the loading state that now
  // belongs to the second.
  expect(detail.baseLoading).toBe(true)
  await asked[1].answer({ status: 2 })
  expect([detail.baseLoading, detail.visitCard.cusName]).toEqual([false, '林晓'])
})

it('shows the visit of the recording on show, never that of the one before', async () => {
  const cards: Record<string, () => void> = {}
  vi.mocked(audioApi.getAudioCard).mockImplementation(
    ({ id = '' }) =>
      new Promise(resolve => {
        cards[id] = () => resolve({ code: '0', msg: '', data: { visit: { visitId: `visit ${id}` } } })
      }),
  )
  detail.options.sourceTypeId = '1,2'
  void detail.commands.fetchInfo()
  await asked[0].answer({ status: 2 })
  cards[1]()
  await nextTick()
  expect(detail.visitCard.visitId).toBe('visit 1')

  // Asks for the first recording's card again and leaves it open. The new resolver replaces the
  // old one under the same id, so `cards[1]` below is this late answer.
  void detail.commands.getCard()
  detail.activeAudioIndex = 1
  detail.resetAudioSwitchState()
  void detail.commands.fetchInfo({ preserveCurrentTab: true })
  // The card of the second recording is requested only after its record was accepted, so
  // `cards[2]` does not exist before this.
  await asked[1].answer({ status: 2 })
  cards[1]()
  await nextTick()
  expect(detail.visitCard.visitId).toBeUndefined()
  cards[2]()
  await nextTick()
  expect(detail.visitCard.visitId).toBe('visit 2')
})

it('tells the player the name of a recording that loads in its own way', async () => {
  const audioInfo = { ...emptyAudioRecord(), audioId: '7', audioName: '周会' }
  // `Object.assign` returns the detail itself, which makes the load report true. The player's name
  // then comes from the watcher on the record, as `applyRecord` is not involved.
  const load = async () => Boolean(Object.assign(detail, { audioInfo }))
  detail.add('kinds', { id: 'own', load })
  await detail.commands.fetchInfo()
  expect(appGlobalData.audioInfo).toEqual({ id: '7', audioName: '周会' })
})

it('shows what has become of the recording and its customer on the pages above', async () => {
  // Each card request takes the next name: the first load gets '林晓', the renewal '林女士'.
  const names = ['林晓', '林女士']
  vi.mocked(audioApi.getAudioCard).mockImplementation(async () => ({
    code: '0',
    msg: '',
    data: { visit: { cusName: names.shift() } },
  }))
  const { page, result } = mountSetup(() => {
    const context = provideVoiceDetail()
    context.offer({ ...useRecording(), fetchAudioBaseText: vi.fn(async () => {}), handleAction() {} })
    return context
  })
  Object.assign(result, { options: { sourceType: '1', id: '1' }, audioIds: ['1'] })
  void result.commands.fetchInfo()
  await asked[0].answer({ status: 2, audioShowName: '林晓的接待' })
  expect(result.visitCard.cusName).toBe('林晓')
  // Without the hide before it, the show would only name the sound again and renew nothing.
  runHooks(page, 'hide')
  runHooks(page, 'show')
  // Status 2 is settled and no poll is running, so this request comes from `renew`, which asks for
  // the card afterwards.
  await asked[1].answer({ status: 2, audioShowName: '林女士的接待' })
  expect([result.visitCard.cusName, result.audioInfo.audioShowName]).toEqual(['林女士', '林女士的接待'])
})
