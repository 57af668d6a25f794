import type { Finished, FinishReason, PankeState } from './machine'

/** Nobody asked for the end, or the user is gone already. */
const silent: FinishReason[] = ['APP_HIDE', 'REDISTRIBUTE', 'SIGNED_OUT']
const interruptions: FinishReason[] = ['MIC_OCCUPIED', 'RECORD_INTERRUPTED']

const isSilent = ({ reason, mode }: Pick<Finished, 'reason' | 'mode'>) =>
  silent.includes(reason) || (reason === 'BACK' && mode === 'normal')

/** Came by itself: the user may be looking at something else, and hears of it on the customer's page. */
export const cameByItself = ({ reason }: Finished) =>
  reason === 'SESSION_TIMEOUT' || interruptions.includes(reason)

function doneText({ reason, mode, type, wasInterrupted }: Finished): string {
  const isVoice = mode === 'voice'
  if (reason === 'HANDOVER') return isVoice && !type ? '上一客户录音已中断，未生成录音文件' : ''
  if (reason === 'SESSION_TIMEOUT')
    return isVoice ? '盘客已达60分钟，语音盘客已结束' : '盘客已达60分钟，已结束盘客'
  if (isVoice && wasInterrupted) return type ? '录音已中断，已录内容已提交' : '录音已中断，未生成录音文件'
  if (isVoice) return '语音盘客已结束'
  return type === 4 ? '盘客已保存' : '盘客已结束'
}

function failedText({ reason, mode, failed, msg }: Finished): string {
  if (interruptions.includes(reason)) return '录音已中断，已录内容未提交，请点击盘客重试提交'
  const isHandover = reason === 'HANDOVER'
  if (failed === 'upload')
    return isHandover ? '上一客户录音上传失败，请稍后重试' : `${msg || '录音上传失败'}，请点击重试提交`
  if (failed === 'file')
    return isHandover ? '上一客户录音处理失败，请稍后重试' : '录音文件获取失败，请点击重试提交'
  if (msg) return `盘客提交失败：${msg}`
  return mode === 'voice' && !isHandover ? '盘客提交失败，请点击重试提交' : '盘客提交失败'
}

/** What the user is told of the end; '' for nothing. */
export const finishedText = (finished: Finished): string =>
  isSilent(finished) ? '' : finished.isDone ? doneText(finished) : failedText(finished)

/** What is under way, while the user waits for it. */
export function loadingText({ phase, reason = 'MANUAL', session }: PankeState): string {
  if (isSilent({ reason, mode: session.mode }) || interruptions.includes(reason)) return ''
  if (phase === 'submitting') return '盘客提交中'
  return phase === 'uploading' ? '录音上传中' : ''
}
