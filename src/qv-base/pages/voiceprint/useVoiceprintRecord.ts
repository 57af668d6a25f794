/** One take of 30 seconds: countdown, recording, upload, quality check and submission. */
import { useIntervalFn, useTimeoutFn, until } from '@vueuse/core'
import { computed, onScopeDispose, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { removeFile, writeFile } from '@/platform/files'
import { reportError } from '@/platform/log'
import { onPageHide, pageUrl, replacePage, usePage } from '@/platform/pages'
import { mediaObstacle } from '@/platform/permissions'
import { needsNetwork } from '@/platform/recorder'
import type { RecordingResult } from '@/utils/customerRecorderManager'
import { failureText } from '../../http/failure'
import { isOk } from '../../http/http'
import {
  checkVoiceprintQuality,
  submitVoiceprintTask,
  type VoiceprintQuality,
} from '../../http/interfaces/voiceprint'
import { getEstateInfoSync } from '../../utils/store'
import { canStart, shortestTake, takeLength, type VoiceprintRecordState } from './recordState'
import { answerText, uploadVoiceprintRecording } from './upload'
import { mayRecordVoiceprint, useTakeRecorder } from './useTakeRecorder'

/** Without a word from the recorder by then the microphone is not to be had. */
const startLimit = 5000
const tooShort = '录音未达到 30 秒，本次录音已丢弃'

const removeQuietly = (path: string) =>
  void removeFile(path).catch(thrown => reportError('voiceprint take not deleted', thrown))

/** A web recorder hands over the data itself. */
async function pathOf({ tempFilePath, format }: RecordingResult) {
  if (typeof tempFilePath === 'string') return tempFilePath
  const type = format.includes('webm') ? 'webm' : 'mp3'
  return (await writeFile(`_temp/voiceprint_${Date.now()}.${type}`, tempFilePath)).path
}

export function useVoiceprintRecord() {
  const { shown } = usePage()
  const state = ref<VoiceprintRecordState>('IDLE')
  const message = ref('')
  const countdown = ref(0)
  const startTime = ref(0)
  const quality = ref<VoiceprintQuality>()
  /** The kept take, for listening to it. */
  const takePath = ref('')
  const fileId = ref('')
  let take: Partial<RecordingResult> = {}
  /** The upload or the check has failed, but the take is still there. */
  const canSendAgain = computed(() => state.value === 'ERROR' && !!takePath.value)
  const { begin, invalidate } = useLatest()
  let isAsking = false

  function enter(next: VoiceprintRecordState, text = '') {
    state.value = next
    message.value = text
  }

  function forgetTake() {
    if (takePath.value) removeQuietly(takePath.value)
    takePath.value = fileId.value = ''
    quality.value = undefined
  }

  const recorder = useTakeRecorder({
    started() {
      if (state.value !== 'COUNTDOWN') return recorder.drop()
      silence.stop()
      startTime.value = Date.now()
      enter('RECORDING')
      end.start()
    },
    stopped(result) {
      if (state.value === 'RECORDING') return void finish(result)
      if (typeof result.tempFilePath === 'string' && result.tempFilePath) removeQuietly(result.tempFilePath)
    },
    interrupted() {
      if (state.value === 'COUNTDOWN') failStart('OCCUPIED')
      else if (state.value === 'RECORDING') discard()
    },
    failed({ errMsg }) {
      if (state.value === 'COUNTDOWN' && errMsg.includes(needsNetwork)) failStart('ERROR', needsNetwork)
      else if (state.value === 'COUNTDOWN')
        failStart(/权限|NotAllowed|Permission/i.test(errMsg) ? 'PERMISSION_DENIED' : 'ERROR')
      else if (state.value === 'RECORDING') discard('ERROR', '未生成完整录音文件，请重新录制')
    },
  })

  const end = useTimeoutFn(() => recorder.stop(), takeLength, { immediate: false })
  const silence = useTimeoutFn(() => failStart('OCCUPIED'), startLimit, { immediate: false })
  const ticking = useIntervalFn(
    () => {
      countdown.value--
      if (countdown.value > 0) return
      ticking.pause()
      silence.start()
      recorder
        .start()
        .then(isStarted => isStarted || (silence.stop(), enter('OCCUPIED')))
        .catch(thrown => {
          reportError('voiceprint recording not started', thrown)
          failStart('ERROR')
        })
    },
    1000,
    { immediate: false },
  )
  const stopTimers = () => [end.stop, silence.stop, ticking.pause].forEach(stop => stop())

  function failStart(next: VoiceprintRecordState, text = '录音启动失败，请重新录制') {
    if (state.value !== 'COUNTDOWN') return
    stopTimers()
    recorder.giveUpStart()
    enter(next, next === 'ERROR' ? text : '')
  }

  function discard(next: VoiceprintRecordState = 'INTERRUPTED', text = tooShort) {
    stopTimers()
    enter(next, text)
    recorder.drop()
  }

  async function start() {
    if (!canStart(state.value) || isAsking) return
    if (recorder.isTaken()) return enter('OCCUPIED')
    isAsking = true
    const isLatest = begin()
    try {
      const isAllowed = await mayRecordVoiceprint()
      if (!isLatest()) return
      if (!isAllowed && mediaObstacle()) return showToast(mediaObstacle())
      if (!isAllowed) return enter('PERMISSION_DENIED')
      forgetTake()
      ticking.pause()
      countdown.value = 3
      enter('COUNTDOWN')
      ticking.resume()
    } catch (thrown) {
      reportError('microphone permission', thrown)
      if (isLatest()) enter('PERMISSION_DENIED')
    } finally {
      isAsking = false
    }
  }

  async function finish(result: RecordingResult) {
    stopTimers()
    const length = Date.now() - startTime.value
    const path = await pathOf(result).catch(() => '')
    if (length < shortestTake) {
      if (path) removeQuietly(path)
      return enter('INTERRUPTED', tooShort)
    }
    if (!path || result.error) return enter('ERROR', '未生成完整录音文件，请重新录制')
    takePath.value = path
    take = { ...result, tempFilePath: path }
    await send()
  }

  async function send() {
    const isLatest = begin()
    try {
      if (!fileId.value) {
        enter('UPLOADING')
        const id = await uploadVoiceprintRecording(take)
        if (!isLatest()) return
        fileId.value = id
      }
      enter('CHECKING')
      const answer = await checkVoiceprintQuality({ fileId: fileId.value })
      if (!isLatest()) return
      if (!isOk(answer.code)) return enter('ERROR', answerText(answer, '录音质量检测失败'))
      if (!answer.data) return enter('ERROR', '录音质量检测失败')
      quality.value = answer.data
      enter(answer.data.pass ? 'PASS' : 'FAIL')
    } catch (thrown) {
      reportError('voiceprint recording', thrown)
      if (isLatest()) enter('ERROR', failureText(thrown, '录音处理失败，请重新录制'))
    }
  }

  async function submit() {
    if (state.value !== 'PASS' || !fileId.value) return
    const isLatest = begin()
    enter('SUBMITTING')
    const projectId = getEstateInfoSync().id
    if (!projectId) return enter('PASS', '暂未获取到当前项目，请稍后重试')
    try {
      const answer = await submitVoiceprintTask({ fileId: fileId.value, projectId })
      if (!isLatest()) return
      if (!isOk(answer.code)) return enter('PASS', answerText(answer, '声纹生成任务提交失败'))
      // Another page may lie over this one.
      await until(shown).toBe(true)
      enter('PASS')
      await replacePage(pageUrl('/qv-base/pages/voiceprint/task', { fileId: fileId.value }))
    } catch (thrown) {
      reportError('voiceprint', thrown)
      if (isLatest()) enter('PASS', '声纹生成任务提交失败，请稍后重试')
    }
  }

  /** Ends what has begun, whatever it was. */
  function abandon() {
    invalidate()
    stopTimers()
    if (state.value === 'COUNTDOWN' || state.value === 'RECORDING') recorder.drop()
    state.value = 'IDLE'
    forgetTake()
  }

  onPageHide(() => {
    if (state.value === 'RECORDING') discard()
    else if (state.value === 'COUNTDOWN') abandon()
  })
  onScopeDispose(abandon)

  return {
    state,
    message,
    countdown,
    startTime,
    quality,
    takePath,
    isBusy: computed(() => !canStart(state.value)),
    canSendAgain,
    start,
    stop: discard,
    sendAgain: () => canSendAgain.value && send(),
    submit,
  }
}
