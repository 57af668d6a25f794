import { onScopeDispose, ref } from 'vue'
import { useIntervalFn } from '@vueuse/core'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { copyFile, removeFile, writeFile } from '@/platform/files'
import { requestRecordPermission } from '@/qv-base/utils/recordPermission'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { customerRecorderManager as recorder, type RecordingResult } from '@/utils/customerRecorderManager'
import { keptReadings } from './keptReadings'

const minSeconds = 3
const maxSeconds = 600
const toastError = (title: string) => showToast({ title, icon: 'error' })

/** The user's reading of an essay, recorded with the shared recorder. Other pages' runs are ignored. */
export function useEssayTake(essayId: string) {
  const readings = keptReadings(getLoginInfoSync().userinfo?.id ?? '')
  /** 0 no take, 1 recording, 2 a take is ready. */
  const isRecord = ref<0 | 1 | 2>(0)
  const totalSeconds = ref(0)
  const takePath = ref('')
  let isOwnRun = false
  let isTooShort = false
  let isGone = false
  let startedAt = 0

  const ticker = useIntervalFn(
    () => {
      totalSeconds.value = Math.floor((performance.now() - startedAt) / 1000)
      if (totalSeconds.value >= maxSeconds) stop()
    },
    100,
    { immediate: false },
  )

  const ownsRecorder = () => isOwnRun && recorder.feature === 'essay'
  function release() {
    ticker.pause()
    isOwnRun = isTooShort = false
    recorder.endSession()
  }
  function fail(text: string) {
    isRecord.value = 0
    readings.drop(essayId)
    if (!isGone) toastError(text)
  }

  /** Resolves to '' when there is no file. */
  async function save({ tempFilePath: file }: RecordingResult) {
    if (!file) return ''
    const lasting = `_doc/essay/${Date.now()}.mp3`
    try {
      return (await (typeof file === 'string' ? copyFile(file, lasting) : writeFile(lasting, file))).path
    } catch (error) {
      console.warn('保存文件失败', error)
      return typeof file === 'string' ? file : ''
    }
  }
  async function takeOver(result: RecordingResult) {
    const path = await save(result)
    if (!path) return fail('录音处理失败')
    takePath.value = path
    if (isRecord.value === 0) return discard()
    isRecord.value = 2
    readings.keep({ essayId, path, seconds: totalSeconds.value })
  }

  /** Takes up what was read before a reload or a sign-out. */
  async function resume() {
    const cutOff = readings.list().find(({ path }) => !path)
    if (cutOff && !recorder.isRecording) {
      const result = recorder.hasInterruptedTake('essay')
        ? await new Promise<RecordingResult>(resolve => recorder.stopForUpload(resolve, 'essay'))
        : undefined
      const path = result && result.duration >= minSeconds && (await save(result))
      if (path) readings.keep({ ...cutOff, path, seconds: Math.round(result.duration) })
      else readings.drop(cutOff.essayId)
    }
    const kept = readings.list().find(one => one.essayId === essayId)
    if (!kept?.path || isRecord.value || isGone) return
    takePath.value = kept.path
    totalSeconds.value = kept.seconds
    isRecord.value = 2
  }

  function onStart() {
    if (!ownsRecorder()) return
    if (isGone) return recorder.stop()
    isRecord.value = 1
    readings.keep({ essayId, path: '', seconds: 0 })
    if (ticker.isActive.value) return
    startedAt = performance.now()
    ticker.resume()
  }
  function onStop(result: RecordingResult) {
    if (!ownsRecorder()) return
    const wasTooShort = isTooShort
    release()
    if (isGone) unbind()
    if (isRecord.value === 0) return
    if (wasTooShort) fail('录音时长过短')
    else void takeOver(result)
  }
  function onError() {
    if (!ownsRecorder()) return
    release()
    if (isGone) unbind()
    else fail('录音失败')
  }
  /** After an interruption, such as a call, the part already read becomes the take. */
  function onInterrupt() {
    if (!ownsRecorder()) return
    isTooShort = totalSeconds.value < minSeconds
    recorder.stopForUpload(onStop, 'essay')
  }
  function unbind() {
    recorder.offStart(onStart)
    recorder.offStop(onStop)
    recorder.offError(onError)
    recorder.offInterrupt(onInterrupt)
  }
  recorder.onStart(onStart)
  recorder.onStop(onStop)
  recorder.onError(onError)
  recorder.onInterrupt(onInterrupt)

  const { submit: start, busy: isStarting } = useSubmit(async () => {
    if (ownsRecorder()) return
    if ((await requestRecordPermission()).result !== 1) return showToast('请在设置中开启麦克风权限')
    if (isGone) return
    if (!recorder.beginSession('essay')) return showToast('正在进行其他录音，请先结束')
    isOwnRun = true
    totalSeconds.value = 0
    try {
      await recorder.start({ feature: 'essay', sampleRate: 16000 })
    } catch {
      onError()
    }
  })

  function stop() {
    if (!ownsRecorder() || !ticker.isActive.value) return
    ticker.pause()
    isTooShort = totalSeconds.value < minSeconds
    recorder.stop()
  }

  /** Abandons a running recording, or drops the take. */
  function discard() {
    isRecord.value = 0
    ticker.pause()
    if (ownsRecorder()) recorder.stop()
    if (takePath.value) removeFile(takePath.value).catch(error => console.warn('take not removed', error))
    takePath.value = ''
    readings.drop(essayId)
  }

  onScopeDispose(() => {
    isGone = true
    // A running recording still has to report its stop, which ends the session.
    if (ownsRecorder()) stop()
    else unbind()
  })
  void resume()
  return { isRecord, isStarting, totalSeconds, takePath, start, stop, discard }
}
