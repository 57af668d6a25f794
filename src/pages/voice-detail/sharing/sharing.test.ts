/*
 * Tests sharing passages and summaries and downloading files, with the requests, dialogs,
 * clipboard and file opening mocked. Before each test a small app provides a fresh `detail` and
 * runs the composables in its set-up, so they work on the same recording and end when the app is
 * unmounted. Results are read mainly from the toasts, the calls of `views` and the arguments of
 * the mocked requests.
 */
import { createApp, nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as audioApi from '@/api/audioApi'
import * as caseShareApi from '@/api/caseShareApi'
import { createShortLink } from '@/api/shortLink'
import { showToast } from '@/platform/dialogs'
import { copyText } from '@/platform/share'
import { downloadAndOpenFile, openTextFile } from '@/utils/FileUtils'
import type { SentenceChoice } from '../commands'
import SharePopup, { shareChannels } from '@/components/recording/sharing/SharePopup.vue'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import { useDownloads } from './useDownloads'
import { useShareDownload } from '../useShareDownload'
import { usePassageShare } from './usePassageShare'
import { useSummaryLinks } from './useSummaryLinks'

vi.mock('@/api/audioApi')
vi.mock('@/api/caseShareApi')
vi.mock('@/api/shortLink')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/share')
// Only the two functions that open files are replaced. The other exports stay real, among them
// `FileFailure`, which `useDownloads` needs for its `instanceof` check.
vi.mock('@/utils/FileUtils', async load => ({
  ...(await load<object>()),
  downloadAndOpenFile: vi.fn(),
  openTextFile: vi.fn(),
}))

/**
 * The shape of a successful answer; a test of a refusal uses another code, such as '500'.
 */
const answer = <T>(data: T) => ({ code: '0', msg: '', data })
/**
 * Picked by position, skipping the first, so a new order of `shareChannels` would change which
 * channel the tests use.
 */
const [, saveImage, copyLink] = shareChannels
const views = { showPoster: vi.fn(), showColleagues: vi.fn(), close: vi.fn() }
let detail: VoiceDetail
let share: ReturnType<typeof usePassageShare>
let sheets: ReturnType<typeof useShareDownload>
const passage = vi.fn()
let downloads: ReturnType<typeof useDownloads>
/**
 * Closes the page of the running test. A test that closes it early puts an empty function here, so
 * that `afterEach` does not unmount the app twice.
 */
let leave = () => {}

beforeEach(() => {
  // Clears the recorded calls but keeps implementations, which is why the usual answers are set
  // again below.
  vi.clearAllMocks()
  vi.mocked(audioApi.createAudioShareRecord).mockResolvedValue(answer('case'))
  vi.mocked(caseShareApi.getCaseShareToken).mockResolvedValue(answer('token'))
  vi.mocked(createShortLink).mockResolvedValue(answer({ shortUrl: 'http://s/1' }))
  // The clipboard waits for the link.
  vi.mocked(copyText).mockImplementation(async text => void (await text))
  const app = createApp({
    // Running the composables inside `setup` ties their clean-up, such as `onScopeDispose` in
    // `useDownloads`, to the unmounting of this app.
    setup() {
      detail = provideVoiceDetail()
      share = usePassageShare(views)
      sheets = useShareDownload({ passage, closePassage: views.close, poster: views.showPoster } as never)
      downloads = useDownloads()
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  leave = () => app.unmount()
  // Two ids allow a test to switch recordings through `activeAudioIndex`.
  Object.assign(detail, { options: { sourceType: '1' }, audioIds: ['1', '2'] })
  const texts = [{ role: '客户', text: '您好', beginTime: 0, endTime: 1000 }]
  detail.transcriptInfo = { talkRatios: [], texts }
  Object.assign(detail.audioInfo, { audioId: '1', audioName: '录音.mp3', fileId: { url: '/sound' } })
})
afterEach(() => leave())

/**
 * The second sentence lies inside the first, 3000 to 5000 within 2000 to 9000. The passage
 * therefore has to end at the latest end, 9000, and not at the end of its last sentence.
 */
const choice = (summaryIds?: string[]) =>
  ({
    texts: [
      { text: '一', beginTime: 2000, endTime: 9000 },
      { text: '二，插话', beginTime: 3000, endTime: 5000 },
    ],
    range: { start: 1, end: 2 },
    isAllSelected: false,
    modeOptions: summaryIds ? { shareContent: { summaryIds } } : {},
  }) as unknown as SentenceChoice

it('puts the passage and the summaries that were chosen into the link', async () => {
  // The blank id is dropped, so only 12 reaches the share record and the link.
  await share.onItemShare(choice(['12', ' ']), copyLink, '', '好的讲法')
  expect(audioApi.createAudioShareRecord).toHaveBeenCalledWith({
    audioId: '1',
    remark: '好的讲法',
    beginTime: 2000,
    endTime: 9000,
    shareConfig: '{"shareSummaryId":"12"}',
  })
  const [{ url }] = vi.mocked(createShortLink).mock.calls[0]
  expect(url).toMatch(/type=outside&token=token&hasAll=false&shareSummaryId=12$/)
  expect(showToast).toHaveBeenCalledWith('复制成功')
})

it('says that there is no link, and leaves the sheet open', async () => {
  // Record and token still succeed; only the last step, the short link, is refused.
  vi.mocked(createShortLink).mockResolvedValue({ ...answer({ shortUrl: '' }), code: '500' })
  await share.onItemShare(choice(), copyLink, '', '')
  expect(vi.mocked(showToast).mock.calls).toEqual([['生成分享链接失败']])
  expect(views.close).not.toHaveBeenCalled()
})

it('hands the poster the record of the passage', async () => {
  await share.onItemShare(choice(), saveImage, '', '好')
  // The duration spans the whole passage, 9000 - 2000 = 7000, and 'case' is the id that the mocked
  // share record answered with.
  expect(views.showPoster).toHaveBeenCalledWith(
    expect.objectContaining({ duration: 7000, caseShareRecordId: 'case' }),
    '好',
  )
})

it('closes the sheet of the passage that was shared, not the one of the next', async () => {
  const copied = () => vi.mocked(showToast).mock.calls.length
  sheets.onShareVoice(choice())
  // `lastCall` holds the options of the sheet opened most recently; calling its `onItem` acts as
  // the tap on a channel.
  passage.mock.lastCall![0].onItem(copyLink, '', '')
  // Opens the next passage while the link of the first is still on its way. The first then reports
  // its copy, but the sheet on show is no longer its own and must stay open.
  sheets.onShareVoice(choice())
  await vi.waitFor(() => expect(copied()).toBe(1))
  expect(views.close).not.toHaveBeenCalled()
  passage.mock.lastCall![0].onItem(copyLink, '', '')
  await vi.waitFor(() => expect(copied()).toBe(2))
  expect(views.close).toHaveBeenCalledTimes(1)
})

it('keeps title and description while another stretch is chosen, and not for the next passage', async () => {
  const { root, tap, view } = mount(SharePopup, { onReSelect: sheets.reSelect })
  const fields = () => [...root.querySelectorAll<HTMLInputElement>('input, textarea')]
  const texts = () => fields().map(({ value }) => value)
  // Hands the options to a real popup, so the test can type into its fields.
  passage.mockImplementation(view.show)
  // Choosing another stretch returns at once with the `modeOptions` it was given. They tie the new
  // choice to the same sheet, whereas the plain `choice()` further down starts with empty fields.
  detail.commands.selectSentences = modeOptions =>
    sheets.onShareVoice({ ...choice(), modeOptions: modeOptions! })
  sheets.onShareVoice(choice())
  await vi.waitFor(() => expect(texts()).toEqual(['', '']))
  for (const field of fields()) await typeInto(field, '好的讲法')
  await tap('分享范围')
  await nextTick()
  expect(texts()).toEqual(['好的讲法', '好的讲法'])
  sheets.onShareVoice(choice())
  await nextTick()
  expect(texts()).toEqual(['', ''])
})

it('drops a transcript whose recording is no longer shown', async () => {
  let known = (_: unknown) => {}
  // The request for the speakers stays open until `known` is called, which leaves time to switch
  // recordings.
  vi.mocked(audioApi.getTextSpeakers).mockReturnValue(new Promise(done => (known = done as never)))
  const first = downloads.handleDownloadTranscript()
  detail.activeAudioIndex = 1
  known(answer({}))
  await first
  expect(openTextFile).not.toHaveBeenCalled()
  // The mock returns the same promise, settled by now, so this download gets its answer without a
  // wait. Its recording is still the one shown, and the file is written.
  const second = downloads.handleDownloadTranscript()
  known(answer({}))
  await second
  expect(openTextFile).toHaveBeenCalledWith('录音.txt', expect.stringContaining('客户:您好'))
})

// With an empty message each action falls back to its own text; otherwise the server's words
// replace both.
it.each([
  ['', ['生成分享链接失败', '获取录音下载信息失败，请重试']],
  ['今日次数已用完', ['今日次数已用完', '今日次数已用完']],
])('says why there is no link and no transcript when the server says "%s"', async (msg, toasts) => {
  const refusal = { code: '500', msg, data: undefined } as never
  vi.mocked(caseShareApi.createCaseShareBaseToken).mockResolvedValue(answer('token'))
  vi.mocked(createShortLink).mockResolvedValue(refusal)
  vi.mocked(audioApi.getTextSpeakers).mockResolvedValue(refusal)
  await useSummaryLinks(() => '1', vi.fn()).handleSummaryShare({ summaryId: '5' })
  await downloads.handleDownloadTranscript()
  expect(vi.mocked(showToast).mock.calls.flat()).toEqual(toasts)
})

it('does not call a transcript missing that is still loading', async () => {
  vi.mocked(audioApi.getTextSpeakers).mockResolvedValue(answer({}) as never)
  // Without texts the file would be empty, and `transcriptState` then decides between still
  // loading and nothing to download.
  detail.transcriptInfo = { ...detail.transcriptInfo, texts: [] }
  detail.transcriptState = 'loading'
  await downloads.handleDownloadTranscript()
  expect(vi.mocked(showToast).mock.calls).toEqual([['录音原文加载中，请稍后']])
})

it('says nothing more of a download once the page is closed', async () => {
  let fail = (_: Error) => {}
  // Keeps the download pending, so that it can fail after the page has closed.
  vi.mocked(downloadAndOpenFile).mockReturnValue(new Promise((_, reject) => (fail = reject)))
  const download = downloads.handleDownloadAudio()
  leave()
  leave = () => {}
  fail(new Error('aborted'))
  await download
  expect(showToast).not.toHaveBeenCalled()
})
