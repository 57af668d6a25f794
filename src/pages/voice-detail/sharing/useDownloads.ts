import { onScopeDispose } from 'vue'
import { getTextSpeakers } from '@/api/audioApi'
import type { SummaryTab } from '@/api/summaryApi'
import { hideLoading, showLoading, showToast } from '@/platform/dialogs'
import { isOk } from '@/qv-base/http/http'
import { downloadAndOpenFile, FileFailure, openTextFile } from '@/utils/FileUtils'
import { useVoiceDetail } from '../context'
import { getDownloadSummaryData } from '../summaries/summaryRules'
import { buildTranscriptText } from './transcriptFile'

/** The recording's name without the ending of its sound. */
const nameOf = (audioName = '') => audioName.trim().replace(/\.(?:mp3|m4a|wav|aac|amr|ogg|opus)$/i, '')

/** The sound, the transcript and summaries as files, which open at once. */
export function useDownloads() {
  const detail = useVoiceDetail()
  const leaving = new AbortController()
  onScopeDispose(() => {
    leaving.abort()
    if (isBusy) hideLoading()
  })

  let isBusy = false
  /** Shows that something is on its way, and says what went wrong with it. */
  async function busily(work: () => Promise<unknown>, textOf: (thrown: unknown) => string) {
    if (isBusy) return
    isBusy = true
    showLoading({ title: '下载中...' })
    let problem = ''
    try {
      await work()
    } catch (thrown) {
      console.warn('download', thrown)
      problem = textOf(thrown)
    }
    isBusy = false
    if (leaving.signal.aborted) return
    hideLoading()
    if (problem) showToast(problem)
  }
  const stepOf = (thrown: unknown) => (thrown instanceof FileFailure ? thrown.step : undefined)

  const downloadTextFile = (fileName: string, text: string, title: string) =>
    busily(
      () => openTextFile(`${fileName}.txt`, text),
      thrown => (stepOf(thrown) === 'open' ? `${title}打开失败` : '文件保存失败'),
    )

  function handleDownloadAudio() {
    const { fileId, audioName } = detail.audioInfo
    if (!fileId.url) return showToast('暂无可下载文件')
    const file = { url: fileId.url, fileName: `${nameOf(audioName) || '录音'}.mp3` }
    return busily(
      () => downloadAndOpenFile(file, leaving.signal),
      thrown => (stepOf(thrown) === 'open' ? '录音打开失败' : '下载失败'),
    )
  }

  /** Only the app knows the speakers of a visit by name. */
  async function speakerNames(id: string) {
    if (!detail.isVisitType || detail.isOutside) return {}
    const { code, data, msg } = await getTextSpeakers(id)
    if (!isOk(code) || !data) throw new Error(msg || '获取说话人信息失败')
    return data
  }
  async function handleDownloadTranscript() {
    const id = detail.currentId
    let names: Record<string, string>
    try {
      names = await speakerNames(id)
    } catch (error) {
      console.warn('speakers', error)
      return showToast('获取录音下载信息失败，请重试')
    }
    if (leaving.signal.aborted || id !== detail.currentId) return
    const text = buildTranscriptText(detail.transcriptInfo, names)
    if (!text) return showToast('暂无可下载录音原文')
    await downloadTextFile(nameOf(detail.audioInfo.audioName) || '录音原文', text, '录音原文')
  }

  async function handleDownloadSummarySelect(summary: SummaryTab) {
    const { title, content } = getDownloadSummaryData(summary)
    if (!content) return showToast('暂无可下载总结')
    await downloadTextFile(`${nameOf(detail.audioInfo.audioName) || '录音'}_${title}`, content, '总结')
  }

  return { handleDownloadAudio, handleDownloadTranscript, handleDownloadSummarySelect }
}
