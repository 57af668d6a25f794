import { isForUsers } from '@/qv-base/http/failure'
import { firstText } from '@/utils/looseFields'

const sendFailed = '发送失败，请稍后重试'
export const fileNotSendable = '文件暂时无法发送，请稍后重试'

const messageOf = (failure: unknown) =>
  typeof failure === 'string' ? failure : firstText(failure, 'message', 'Message', 'msg', 'errMsg', 'code')

const codeTexts = new Map([
  ['INSUFFICIENT_CREDIT', '积分不足，请充值后继续使用'],
  ['CONVERSATION_NOT_FOUND', '会话不存在或已被删除'],
  ['FILE_NOT_FOUND', '附件不存在或已被删除'],
  ['RATE_LIMITED', '操作过于频繁，请稍后再试'],
])

/** Removes notes that the service writes for the agent. */
export function cleanClawText(text: string): string {
  const cleaned = text.replace(/<system>[\s\S]*?<\/system>/g, '')
  return cleaned === text ? text : cleaned.trim()
}

/** The service refused a question because the conversation's last reply is still being written. */
export const isTaskInProgress = (failure: unknown) =>
  /TaskInProgress|task is already running|StopSession/.test(messageOf(failure))

const codeOf = (failure: unknown) =>
  firstText(failure, 'code', 'Code', 'data.code', 'response.data.code').toUpperCase()

export const isConversationGone = (failure: unknown) => codeOf(failure) === 'CONVERSATION_NOT_FOUND'

export function normalizeClawError(failure: unknown): string {
  const code = codeOf(failure)
  const known = codeTexts.get(code)
  if (known) return known
  if (code.includes('QODER')) return code.startsWith('FILE_') ? fileNotSendable : sendFailed

  const message = messageOf(failure)
  const cleaned = cleanClawText(message)
  if (cleaned !== message) return cleaned || sendFailed
  if (isTaskInProgress(failure)) return '当前会话正在生成回复，请稍后再试，或先停止当前任务后再发送。'
  if (!message) return '网络异常，请重试'
  return isForUsers(message) ? message : sendFailed
}
