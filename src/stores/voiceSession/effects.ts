/** Runs the session's effects and reports their results back as events. */
import * as api from '@/api/staff-voice-session-api'
import { hasInput } from '@/composables/forms'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { pageUrl, relaunch } from '@/platform/pages'
import { recordingNeeded } from '@/platform/recorder'
import { isRecording } from '@/platform/recording'
import { systemInfo } from '@/platform/system'
import { getLoginInfoSync } from '@/qv-base/utils/store'
import { uploadTake } from '@/services/takes/uploading'
import { customerRecorderManager as recorder, type RecorderStopResult } from '@/utils/customerRecorderManager'
import { formatLocalDateTime } from '@/utils/date'
import { normalizePositiveId } from '@/utils/ids'
import { noFile } from '@/utils/recorder/types'
import { analyticsEvents } from '@/utils/qt-analytics'
import { userRecord } from '../userRecord'
import { audioFileExtension, errorMessageOf, voiceSessionBizId } from '../voiceSalesHelpers'
import { limits, type Attempt, type Effect, type SessionIds } from './state'
import type { SessionEvent } from './transition'

declare module '@/platform/events' {
  interface Events {
    /** The id of the colleague. */
    staffReviewCommented: string
    staffReviewEdited: undefined
  }
}

const feature = 'voice-sales'
const ownSessionsKey = 'voice-sales-own-sessions'
const signedInId = () => getLoginInfoSync().userinfo?.id ?? ''
let recorderSession = 0
/** The newest sessions that this phone has asked for, by their client id. */
export const ownSessions = {
  list: () => userRecord.get<string[]>(ownSessionsKey, signedInId()) ?? [],
  add: (id: string) => userRecord.set(ownSessionsKey, signedInId(), [...ownSessions.list(), id].slice(-20)),
}

export const ownsRecorder = () => recorder.isOwner(recorderSession)
export const isOwnRecording = () => ownsRecorder() && recorder.isRecording

/** What the recorder holds after an interruption, a reload or a stop that came too late. */
export const collectTake = () =>
  new Promise<RecorderStopResult | undefined>(resolve => {
    if (isOwnRecording() || recorder.hasInterruptedTake(feature)) recorder.stopForUpload(resolve, feature)
    else resolve(undefined)
  })

/** What one session leaves behind must not turn up in the next. */
async function dropTakes() {
  for (let left = 5; left && recorder.hasInterruptedTake(feature); left--) await collectTake()
  recorder.deleteCache(feature)
}

const voicePlatformTag = () => (systemInfo().platform === 'ios' ? 'IOS' : 'ANDROID')

export async function lookUpSession({ staffId, sessionId }: SessionIds) {
  try {
    return (await api.getVoiceSession(staffId, sessionId, { isShowToast: 'none' })).data
  } catch (error) {
    reportError('Voice session lookup', error)
  }
}

async function uploadRecording({ sessionId }: Attempt, result: RecorderStopResult): Promise<string> {
  const tenantId = normalizePositiveId(getLoginInfoSync().tenant?.id)
  if (!tenantId) throw new Error('当前租户信息缺失，无法提交录音')
  const { fileId, msg } = await uploadTake(result.tempFilePath as string, {
    fileName: `voice-sales-${sessionId}.${audioFileExtension(result)}`,
    fileType: 'audio',
    isPrivate: true,
    tenantId,
    appId: 'vorane',
    bizId: voiceSessionBizId(sessionId),
    limit: limits.upload,
  })
  if (!fileId) throw new Error(msg || '录音上传失败')
  // The server may still reject it at the end of the session.
  recordingNeeded(result.tempFilePath as string)
  return fileId
}

export function releaseRecorder() {
  if (ownsRecorder()) recorder.endSession()
  recorderSession = 0
}

async function perform(effect: Effect, progress: { savedId?: string }): Promise<SessionEvent | void> {
  switch (effect.do) {
    case 'toast':
      return void showToast({ title: effect.title, icon: effect.icon })
    case 'track':
      return void analyticsEvents.StaffDetail[effect.name]()
    case 'askPermission':
      return ['permissionAnswered', await recorder.requestRecordPermission()]
    case 'findActive': {
      const { hasActiveSession, session } = (await api.getActiveVoiceSession()).data ?? {}
      // The answer to an earlier try was lost: the server returns that session again.
      const isThisOne = session?.clientSessionId === effect.clientSessionId
      return ['activeFound', effect.clientSessionId, hasActiveSession && !isThisOne ? session : null]
    }
    case 'cancelElsewhere':
      await api.cancelVoiceSession(effect.ids.staffId, effect.ids.sessionId)
      return ['activeFound', effect.clientSessionId]
    case 'prepare': {
      const { staffId, clientSessionId, detailEnterTime } = effect
      ownSessions.add(clientSessionId)
      const { data } = await api.prepareVoiceSession(staffId, {
        clientSessionId,
        platform: voicePlatformTag(),
        detailEnterTime,
      })
      return ['prepared', clientSessionId, staffId, data ?? null]
    }
    case 'startRecorder':
      if (recorder.hasInterruptedTake(feature)) await dropTakes()
      recorderSession = recorder.beginSession(feature)
      if (!recorderSession) throw new Error('麦克风正在被其他录音任务占用')
      return void (await recorder.start({
        duration: limits.longest,
        sampleRate: 16_000,
        numberOfChannels: 1,
        encodeBitRate: 16_000,
        format: 'mp3',
        feature,
      }))
    case 'start': {
      const { ids } = effect
      const recordStartTime = formatLocalDateTime()
      const { data } = await api.startVoiceSession(ids.staffId, ids.sessionId, {
        platform: voicePlatformTag(),
        recordStartTime,
      })
      return ['started', ids, data ?? null, recordStartTime]
    }
    case 'stopRecorder':
      return void (ownsRecorder() && recorder.stop())
    case 'discardRecording':
      if (isOwnRecording()) recorder.stop()
      else await dropTakes()
      return releaseRecorder()
    case 'collectTake':
      return ['handleRecorderStopped', (await collectTake()) ?? noFile()]
    case 'recoverTake': {
      const result = await collectTake()
      return result && ['takeRecovered', effect.sessionId, result]
    }
    case 'releaseRecorder':
      return releaseRecorder()
    case 'upload':
      return ['uploaded', effect.attempt, await uploadRecording(effect.attempt, effect.result)]
    case 'finish': {
      const { attempt, body } = effect
      return [
        'finished',
        attempt,
        (await api.finishVoiceSession(attempt.staffId, attempt.sessionId, body)).data,
      ]
    }
    case 'cancel':
    case 'cancelPrepared':
    case 'cancelQuietly':
      if (effect.ids.sessionId) await api.cancelVoiceSession(effect.ids.staffId, effect.ids.sessionId)
      if (effect.do === 'cancelQuietly') return
      return effect.do === 'cancel' ? ['cancelled'] : ['preparedCancelled', true]
    case 'saveManual':
      progress.savedId =
        effect.savedId ??
        String((await api.saveManualVoiceSession(effect.staffId, effect.body)).data.sessionId)
      await api.syncVoiceSessionComment(effect.staffId, progress.savedId)
      events.emit('staffReviewCommented', effect.staffId)
      return ['manualSaved']
    case 'openResult': {
      // The user may be filling in a form or recording something else by now. The staff member's records open the
      // review, too.
      if (hasInput() || isRecording()) return
      const { staffId, sessionId } = effect.ids
      const base = '/qvapp-sales-center/pages/staff'
      await relaunch(
        staffId && sessionId
          ? pageUrl(`${base}/voice-detail/index`, { targetUserId: staffId, sessionId, returnToStaffList: 1 })
          : `${base}/index`,
      )
    }
  }
}

/** Never rejects. Resolves to the event that follows from the effect, if any. */
export async function runEffect(effect: Effect): Promise<SessionEvent | void> {
  const progress: { savedId?: string } = {}
  try {
    return await perform(effect, progress)
  } catch (error) {
    const text = (fallback: string) => errorMessageOf(error, fallback)
    switch (effect.do) {
      case 'askPermission':
        return ['permissionAnswered', false]
      case 'findActive':
        return ['activeFound', effect.clientSessionId]
      case 'cancelElsewhere':
        return ['prepareFailed', effect.clientSessionId, text('取消语音盘销失败')]
      case 'prepare':
        return ['prepareFailed', effect.clientSessionId, text('语音盘销准备失败')]
      case 'startRecorder':
        return ['handleRecorderError', text('无法打开语音盘销')]
      case 'start':
        return ['startFailed', effect.ids, text('语音盘销启动失败')]
      case 'upload':
      case 'finish':
        return ['submissionFailed', effect.attempt, text(''), await lookUpSession(effect.attempt)]
      case 'cancel':
        return ['cancelFailed', text('取消语音盘销失败')]
      case 'cancelPrepared':
        return ['preparedCancelled', false]
      case 'saveManual':
        return ['manualFailed', text('盘销内容保存失败'), progress.savedId]
      default:
        reportError('voice session', error, effect.do)
    }
  }
}
