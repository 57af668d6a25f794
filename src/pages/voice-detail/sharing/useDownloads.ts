/*
 * Writes the sound, the transcript and the summaries of the shown recording to files. The handlers
 * first make sure that there is something to write, then pass the work to `busily`, which runs one
 * job at a time behind a notice and turns a failure into a toast. When the scope is disposed of,
 * `leaving` is aborted, and `busily` shows no toast after that.
 */
import { onScopeDispose } from 'vue'
import { getTextSpeakers } from '@/api/audioApi'
import type { SummaryTab } from '@/api/summaryApi'
import { ask, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { systemInfo } from '@/platform/system'
import { isOk } from '@/qv-base/http/http'
import { downloadAndOpenFile, FileFailure, openTextFile, saveTextFile } from '@/utils/FileUtils'
import { useVoiceDetail } from '../context'
import { getDownloadSummaryData } from '@/components/recording/summaries/summaryRules'
import { failureText } from '@/qv-base/http/failure'
import { buildTranscriptText } from './transcriptFile'

/** The recording's name without the ending of its sound. */
const nameOf = (audioName = '') => audioName.trim().replace(/\.(?:mp3|m4a|wav|aac|amr|ogg|opus)$/i, '')

/** The sound, the transcript and summaries as files, which open at once. */
export function useDownloads() {
  const detail = useVoiceDetail()
  // Serves as a mark that the page is gone. The signal is not handed to the downloads, so work
  // under way is not cancelled by it.
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())

  // Shared by the sound, the transcript and the summaries: a job that reaches `busily` while
  // another runs is dropped without a message.
  let isBusy = false
  /** Shows that something is on its way, and says what went wrong with it. */
  async function busily(work: () => Promise<unknown>, textOf: (thrown: unknown) => string) {
    if (isBusy) return
    isBusy = true
    let problem = ''
    try {
      await masked('下载中...', work, { taps: true })
    } catch (thrown) {
      reportError('download', thrown)
      problem = textOf(thrown)
    }
    // The error has been caught above, so the flag is released after a failure too, and before the
    // return for a closed page.
    isBusy = false
    if (leaving.signal.aborted) return
    if (problem) showToast(problem)
  }
  // Tells a file that could not be opened from other failures, which get a different text.
  const stepOf = (thrown: unknown) => (thrown instanceof FileFailure ? thrown.step : undefined)

  async function downloadTextFile(
    fileName: string,
    text: string,
    { openAfterCreate = false, openTitle = '文件', successTitle = '录音原文下载成功' } = {},
  ) {
    const openFailure = openAfterCreate ? `${openTitle}打开失败` : '打开文件失败'
    // Stays undefined when the file is opened directly, when saving fails and when `busily` drops
    // the job, so none of these leads to the success message.
    let address: string | undefined
    await busily(
      async () => {
        if (openAfterCreate) await openTextFile(fileName, text)
        else address = await saveTextFile(fileName, text)
      },
      thrown => (stepOf(thrown) === 'open' ? openFailure : '文件保存失败'),
    )
    if (!address || leaving.signal.aborted) return
    // Android gets a dialog that names where the file lies, other platforms a short toast.
    if (systemInfo().platform !== 'android') return showToast({ title: successTitle, icon: 'success' })
    await ask({ title: successTitle, content: `已保存到 ${address}`, showCancel: false })
  }

  function handleDownloadAudio() {
    const { fileId, audioName } = detail.audioInfo
    if (!fileId.url) return showToast('暂无可下载文件')
    // A name with nothing left before its ending falls back to 录音.
    const file = { url: fileId.url, fileName: `${nameOf(audioName) || '录音'}.mp3` }
    return busily(
      () => downloadAndOpenFile(file),
      thrown => (stepOf(thrown) === 'open' ? '录音打开失败' : '下载失败'),
    )
  }

  /** Only the app knows the speakers of a visit by name. */
  async function speakerNames(id: string) {
    if (!detail.isVisitType || detail.isOutside) return {}
    const answer = await getTextSpeakers(id)
    // The answer itself is thrown, so that the caller can show the server's message through
    // `failureText`.
    if (!isOk(answer.code) || !answer.data) throw answer
    return answer.data
  }
  async function handleDownloadTranscript() {
    const id = detail.currentId
    let names: Record<string, string>
    try {
      names = await speakerNames(id)
    } catch (error) {
      reportError('speakers', error)
      return showToast(failureText(error, '获取录音下载信息失败，请重试'))
    }
    // The user may have switched recordings during the request. `detail` would then hold another
    // talk, and these names would be put on the wrong transcript.
    if (leaving.signal.aborted || id !== detail.currentId) return
    const text = buildTranscriptText(detail.transcriptInfo, names)
    // An empty text has two causes, so loading is ruled out before the transcript is called
    // missing.
    if (!text && detail.transcriptState === 'loading') return showToast('录音原文加载中，请稍后')
    if (!text) return showToast('暂无可下载录音原文')
    await downloadTextFile(`${nameOf(detail.audioInfo.audioName) || '录音原文'}.txt`, text, {
      openAfterCreate: true,
      openTitle: '录音原文',
    })
  }

  async function handleDownloadSummarySelect(summary: SummaryTab) {
    const { title, content } = getDownloadSummaryData(summary)
    if (!content) return showToast('暂无可下载总结')
    // The recording 会议.mp3 with a summary titled 总结 gives the file 会议_总结.txt.
    await downloadTextFile(`${nameOf(detail.audioInfo.audioName) || '录音'}_${title}.txt`, content, {
      openAfterCreate: true,
      openTitle: '总结',
      successTitle: '总结下载成功',
    })
  }

  return { downloadTextFile, handleDownloadAudio, handleDownloadTranscript, handleDownloadSummarySelect }
}
