/*
 * Two ways lead out of a review. endReview uploads the recording, submits with its file id and
 * remembers success in isEnded. mayLeave asks the user first; a recorded review then runs the same
 * endReview inside save, while an unrecorded one is submitted with stage 1. If the recorder has
 * not delivered its file yet, waitsForFile is set and the watcher on the recording's state calls
 * retry when the file is there.
 */
import { ref, watch, type Ref } from 'vue'
import { ask, chooseAction, showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { networkType } from '@/platform/system'
import type { useReviewRecording } from './useReviewRecording'

interface Review {
  recording: ReturnType<typeof useReviewRecording>
  isRecorded: Ref<boolean>
  durationText: Ref<string>
  /**
   * The stage is 3 when the review ends and 1 when the user leaves an unrecorded one; fileId is
   * passed only after an upload.
   */
  submit(stage: number, fileId?: string): Promise<boolean>
  /** Locks the page while it sends. The user may leave meanwhile. */
  save(work: () => Promise<boolean>): Promise<boolean>
  isOnTop(): boolean
  /** Without a recording the summary is written by hand. */
  makeNormal(): void
  /** Ends the review once more, because its recording has come. */
  retry(): unknown
}

/** Submits a review with its recording, or lets the user go without losing it. */
export function useReviewEnd({
  recording,
  isRecorded,
  durationText,
  submit,
  save,
  isOnTop,
  makeNormal,
  retry,
}: Review) {
  const isEnded = ref(false)
  // Set by an endReview that finishes in the state 'late'. The next change of state clears it, so
  // retry runs at most once for it.
  let waitsForFile = false
  watch(recording.state, state => {
    if (state === 'stopped' && waitsForFile) retry()
    waitsForFile = false
  })

  async function endWithoutRecording() {
    const isSure = await ask({
      title: '没有录音，仍要结束盘客？',
      content: '将按普通盘客提交，盘客总结需手动填写。',
      confirmText: '结束盘客',
      cancelText: '继续盘客',
    })
    if (isSure) makeNormal()
    // A no resolves to false without submitting, so the review goes on.
    return isSure && submit(3)
  }

  async function send() {
    if (!isRecorded.value) return submit(3)
    const { fileId, failed, msg } = await masked('录音上传中', () => recording.upload())
    if (fileId) return submit(3, fileId)
    if (failed === 'none') return endWithoutRecording()
    showToast(failed === 'late' ? '录音文件仍在保存，完成后将自动提交' : msg || '录音上传失败，请重试')
    return false
  }

  async function endReview() {
    // The review was submitted before, but its summary page did not open.
    if (isEnded.value) return true
    isEnded.value = await send()
    if (isEnded.value) {
      recording.stopClock()
      recording.submitted()
    }
    // Read only after send, to see the state that the upload has left behind.
    waitsForFile = recording.state.value === 'late'
    return isEnded.value
  }

  async function mayLeaveRecorded() {
    const title = recording.state.value === 'recording' ? '盘客录音中' : '录音尚未提交'
    // A rejected choice becomes -1, which keeps the user on the page.
    const choice = await chooseAction(['结束并提交', '放弃录音'], title).catch(() => -1)
    if (choice < 0) return false
    if (choice === 1) {
      const question = { title: '放弃这段录音？', content: '放弃后无法找回', confirmText: '放弃' }
      const isGivenUp = await ask({ ...question, danger: true })
      if (isGivenUp) recording.discard()
      return isGivenUp
    }
    const isDone = await save(endReview)
    // Sending takes time, and a page that is no longer on top shows no further dialog and is not
    // closed from here.
    if (!isOnTop()) return false
    if (isDone) {
      const content = `本次盘客时长${durationText.value}`
      await ask({ title: '盘客完成', content, confirmText: '返回', showCancel: false })
      return true
    }
    const isOffline = (await networkType()) === 'none'
    const isLate = recording.state.value === 'late'
    return ask({
      title: '盘客未能提交',
      content: isLate
        ? '录音文件仍在保存，稍后可继续提交'
        : `录音已保存，${isOffline ? '联网后' : '稍后'}可继续提交`,
      confirmText: '退出',
      cancelText: '留下重试',
    })
  }

  async function mayLeaveNormal() {
    const question = { title: '退出本次盘客？', content: '进度会保存，稍后可以继续。', confirmText: '退出' }
    if (!(await ask({ ...question, cancelText: '继续盘客' }))) return false
    const isDone = await save(() => submit(1))
    if (isDone || !isOnTop()) return isDone
    return ask({
      title: '盘客未能提交',
      content: '现在退出，本次时长不会保存。',
      confirmText: '仍要退出',
      cancelText: '留下重试',
      danger: true,
    })
  }

  return { isEnded, endReview, mayLeave: () => (isRecorded.value ? mayLeaveRecorded() : mayLeaveNormal()) }
}
