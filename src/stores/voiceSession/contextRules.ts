/** The page context, the sheets and the written review. */
import { formatLocalDateTime } from '@/utils/date'
import { normalizePositiveId } from '@/utils/ids'
import { durationSince } from '../voiceSalesFinish'
import { isIn, limits, recordingElapsedMs, resetSession, update, type Step } from './state'

function openManualContext(step: Step, prefix: string, enterTime?: string) {
  update(step, {
    mode: 'MANUAL',
    operationStatus: 'MANUAL',
    sheet: '',
    detailEnterTime: enterTime || step.state.contextDetailEnterTime || formatLocalDateTime(step.now),
    clientSessionId: step.newId(prefix),
  })
}

export function setPageContext(step: Step, targetUserId: unknown, enterTime: string) {
  const id = normalizePositiveId(targetUserId)
  if (step.state.mode === 'VOICE') return
  if (id !== step.state.contextTargetUserId) resetSession(step)
  update(step, { contextTargetUserId: id, contextDetailEnterTime: enterTime })
}

export function startManualTracking(step: Step, targetUserId: unknown, enterTime?: string) {
  const id = normalizePositiveId(targetUserId)
  if (!id || step.state.mode) return
  step.state.contextTargetUserId = id
  openManualContext(step, 'manual', enterTime)
}

/** The manual context ends with its page; otherwise the next staff member's would be refused. */
export function endManualTracking(step: Step, targetUserId: string) {
  if (step.state.mode === 'MANUAL' && step.state.contextTargetUserId === targetUserId) resetSession(step)
}

export function requestFinishConfirmation(step: Step) {
  const { state } = step
  if (isIn(state, 'STOPPING', 'UPLOADING')) return step.run({ do: 'toast', title: '录音正在提交，请稍候' })
  if (state.mode === 'MANUAL') return update(step, { sheet: 'cancel' })
  if (state.mode !== 'VOICE') return
  if (state.recoveryBlocked || isIn(state, 'RECOVERY_REQUIRED', 'SESSION_INVALID', 'UPLOAD_FAILED'))
    return update(step, { sheet: 'unavailable' })
  if (!isIn(state, 'RECORDING', 'SHORT_RECORDING')) return
  const isShort = isIn(state, 'SHORT_RECORDING') || recordingElapsedMs(state, step.now) < limits.shortest
  update(
    step,
    isShort ? { sheet: 'cancel', cancelReason: 'TOO_SHORT' } : { sheet: 'finish', cancelReason: '' },
  )
}

export function openStartSheet(step: Step, source: 'detail' | 'journey' = 'detail') {
  if (!step.state.contextTargetUserId) return step.run({ do: 'toast', title: '缺少员工信息' })
  if (step.state.mode === 'VOICE') return requestFinishConfirmation(step)
  if (!step.state.mode) openManualContext(step, 'voice')
  update(step, {
    sheetSource: source,
    sheet: source === 'journey' ? 'start-journey' : 'start',
    pendingJourneyCustomerId: null,
  })
}

export function openJourneyCustomerPrompt(step: Step, customerId: unknown) {
  if (step.state.mode === 'VOICE' || !step.state.contextTargetUserId) return
  openStartSheet(step, 'journey')
  step.state.pendingJourneyCustomerId = normalizePositiveId(customerId)
}

export const closeSheet = (step: Step) => update(step, { sheet: '', pendingJourneyCustomerId: null })

export const editManual = (step: Step, texts: { manualSummary?: string; manualSuggestion?: string }) =>
  update(step, texts)

const manualTexts = ({ state }: Step) =>
  JSON.stringify([state.manualSummary.trim(), state.manualSuggestion.trim()])

export function submitManual(step: Step, summary = '', suggestion = '') {
  const { state, now } = step
  const refuse = (title: string) => step.run({ do: 'toast', title })
  if (summary.length > limits.text) return refuse('盘销总结不能超过1000字')
  if (suggestion.length > limits.text) return refuse('提升建议不能超过1000字')
  if (!summary.trim() || !suggestion.trim()) return refuse('请填写盘销总结和提升建议')
  if (!isIn(state, 'MANUAL')) return
  update(step, { operationStatus: 'SUBMITTING_MANUAL', manualSummary: summary, manualSuggestion: suggestion })
  const texts = manualTexts(step)
  let sent = state.sentManual
  // For a known client id the server returns the session that it has: changed texts would be lost, and so would a
  // recording that follows.
  if (sent?.texts !== texts) sent = state.sentManual = { texts, clientSessionId: step.newId('manual') }
  const body = {
    clientSessionId: sent.clientSessionId,
    preparedSessionId: state.session?.sessionStatus === 'PREPARING' ? state.session.sessionId : null,
    detailEnterTime: state.detailEnterTime || formatLocalDateTime(now),
    detailDurationMs: durationSince(state.detailEnterTime, now),
    summary: summary.trim(),
    improvementSuggestion: suggestion.trim(),
  }
  step.run({ do: 'saveManual', staffId: state.contextTargetUserId ?? '', body, savedId: sent.sessionId })
}

export function manualSaved(step: Step) {
  step.run({ do: 'toast', title: '已保存并评论', icon: 'success' })
  if (!isIn(step.state, 'SUBMITTING_MANUAL')) return
  const { sentManual, manualSummary, manualSuggestion, sheet } = step.state
  const isChanged = sentManual?.texts !== manualTexts(step)
  resetSession(step)
  openManualContext(step, 'manual', formatLocalDateTime(step.now))
  // Typed while it was being saved.
  if (isChanged) update(step, { manualSummary, manualSuggestion, sheet })
}

export function manualFailed(step: Step, title: string, sessionId?: string) {
  const { sentManual } = step.state
  step.run({ do: 'toast', title })
  if (isIn(step.state, 'SUBMITTING_MANUAL'))
    update(step, { operationStatus: 'MANUAL', sentManual: sentManual && { ...sentManual, sessionId } })
}
