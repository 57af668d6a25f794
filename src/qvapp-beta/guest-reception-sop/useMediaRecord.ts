/*
 * Wraps the recording device of the phone in reactive state for one page. The device has to be
 * initialised before a start, and its status codes then drive the recording flag. Unexpected stops
 * lead to a limited number of restarts, while a stop asked for by the page hands over the file.
 */
import { onScopeDispose, ref } from 'vue'
import { systemInfo } from '@/platform/system'
import { recordingDevice, type RecordedFile, type RecordingDevice } from '@/platform/recorder'
import {
  checkRecordPermission as requestMicrophone,
  type MicrophoneState,
} from '@/qv-base/utils/recordPermission'
import { deleteFile } from '@/utils/recorder/takes'

export type RecordStopResult = RecordedFile

const maxRestarts = 3
const startOptions = {
  format: 'mp3',
  rate: 16000,
  encode: 16,
  channel: 1,
  saveDir: '',
  showNotification: true,
  notificationName: '',
  notificationText: '正在录音中,不要关闭应用',
} as const

/** One voice recording for a page. Leaving the page ends it and deletes its file. */
export function useMediaRecord() {
  const hasRecordPermission = ref<MicrophoneState['result'] | boolean>(false)
  const isRecording = ref(false)
  const startDuration = ref(0)
  let myMediaRecorder: RecordingDevice | undefined
  // Tells a stop by the user from one by the device, since both report the same code.
  let isStopWanted = false

  async function checkRecordPermission() {
    hasRecordPermission.value =
      systemInfo().platform === 'android' ? (await requestMicrophone()).result : true
  }

  function initializationRecorder() {
    myMediaRecorder ??= recordingDevice()
  }

  function startRecord(attempt = 0) {
    const device = myMediaRecorder
    // Without a call of initializationRecorder before, starting does nothing.
    if (!device) return
    isStopWanted = false
    device.start(startOptions, ({ code }) => {
      if (code === 2) isRecording.value = true
      // The device reports 1 after a wanted stop too.
      if (code !== 1 || isStopWanted) return
      // The device is stopped before it starts again. The user may stop while it answers, so the
      // wish is checked once more. Attempts run from 0 to 3, which allows four starts, and the
      // flag stays true in between.
      device.stop(() => {
        if (attempt < maxRestarts && !isStopWanted) startRecord(attempt + 1)
        else isRecording.value = false
      })
    })
    device.onElapsed(seconds => (startDuration.value = seconds))
  }

  function stopRecord(callback: (result: RecordStopResult) => void) {
    isStopWanted = true
    myMediaRecorder?.stop(result => {
      isRecording.value = false
      callback(result)
    })
  }

  // A recording still running when the scope ends has no taker for its file.
  onScopeDispose(() => isRecording.value && stopRecord(({ filePath }) => deleteFile(filePath)))
  return {
    hasRecordPermission,
    isRecording,
    startDuration,
    checkRecordPermission,
    initializationRecorder,
    startRecord,
    stopRecord,
  }
}
