/*
 * Drives the page host's recorder and turns its callbacks into machine events. Each command first
 * asks the host for its recorder and binds the callbacks if it is a different object from last
 * time, then passes the command on. State changes follow from the dispatched events, not from the
 * commands' return values.
 */
import { logNote, reportError } from '@/platform/log'
import { hostRecorder } from '@/platform/recorder'
import type { RecorderEvent } from './machine'
import type { ErrorRecord, RecorderStartOptions } from './types'

interface HostFile {
  tempFilePath?: string
  duration?: number
  fileSize?: number
  size?: number
  format?: string
}
type HostRecorder = NonNullable<ReturnType<typeof hostRecorder>>

/** The recorder that the page host brings. It may offer it later, or another one, so it is asked for every time. */
export function createHostBackend(dispatch: (event: RecorderEvent) => void, frame: (frame: unknown) => void) {
  let recorderManager: HostRecorder | undefined

  function current() {
    let offered: HostRecorder | undefined
    try {
      offered = hostRecorder()
      if (!offered) logNote('no recorder manager')
    } catch (thrown) {
      reportError('recorder manager', thrown)
    }
    // Binding only on a change keeps repeated commands to one recorder from reporting each event
    // several times.
    if (offered && offered !== recorderManager) bind(offered)
    return (recorderManager = offered)
  }

  function bind(manager: HostRecorder) {
    manager.onStart(() => dispatch({ is: 'hostStarted' }))
    // A stop without details still yields a full result, so `onStop` is emitted. With { size: 2048
    // } the listeners get fileSize 2048, format "mp3" and an empty path.
    manager.onStop(({ tempFilePath = '', duration = 0, fileSize, size, format }: HostFile = {}) =>
      dispatch({
        is: 'hostStopped',
        result: { tempFilePath, duration, fileSize: fileSize || size || 0, format: format || 'mp3' },
      }),
    )
    manager.onPause(() => dispatch({ is: 'hostPaused' }))
    manager.onResume(() => dispatch({ is: 'hostResumed' }))
    manager.onError((error: ErrorRecord) => dispatch({ is: 'hostFailed', error, isOver: true }))
    manager.onFrameRecorded?.(frame)
  }

  return {
    isThere: () => !!current(),
    start(options: RecorderStartOptions) {
      const manager = current()
      if (manager) return manager.start(options)
      logNote('no recorder manager')
      // Reported as a failure that is over, so the machine leaves its starting state and `onError`
      // listeners hear of it.
      dispatch({ is: 'hostFailed', error: { errMsg: 'RecorderManager未初始化' }, isOver: true })
    },
    stop: () => current()?.stop(),
    pause: () => current()?.pause(),
    resume: () => current()?.resume(),
  }
}
