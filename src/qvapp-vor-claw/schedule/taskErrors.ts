/*
 * Picks the text a user sees when toggling or saving a task fails. Known parts of the service's
 * message are tried first; what remains is worded by status for a toggle and by `failureText` for
 * a save.
 */
import { failureText } from '@/qv-base/http/failure'
import { firstPresent, firstText } from '@/utils/looseFields'

const projectProblems = [
  ['暂时无法校验积分', '暂时无法校验积分，请稍后重试'],
  ['缺少项目归属', '任务缺少项目归属，请联系管理员处理'],
  ['不属于当前项目', '任务不属于当前项目，请切换项目后重试'],
]
/**
 * The first row whose part occurs in the message wins, with the caller's rows ahead of the shared
 * ones. No match gives undefined.
 */
const textFor = (message: string, rows: string[][]) =>
  [...rows, ...projectProblems].find(([part]) => message.includes(part))?.[1]

export function toggleErrorText(failure: unknown, resume: boolean): string {
  const message = firstText(failure, 'response.data.msg', 'data.msg', 'msg', 'message')
  if (
    firstPresent(failure, 'response.data.code', 'data.code', 'code') === 'SCHEDULE_DELIVERY_CHANNEL_INVALID'
  )
    return failureText(message, '任务绑定的推送渠道已失效，请重新绑定推送渠道，或编辑任务关闭推送后重试')
  const known = textFor(message, [['积分不足', '当前项目积分不足，暂时无法恢复任务']])
  if (known) return known
  // Without any of these fields the result is NaN, which matches no status and leaves the general
  // text for the action.
  const status = Number(firstPresent(failure, 'statusCode', 'status', 'response.status', 'code'))
  if (status === 404) return '任务不存在或无权限操作'
  if (!resume) return '暂停失败，请重试'
  return status === 400 ? '该任务无法恢复，请重新创建任务' : '恢复失败，请重试'
}

export function saveErrorText(failure: unknown): string {
  const message = firstText(failure, 'data.msg', 'response.data.msg', 'msg', 'message', 'errMsg')
  const known = textFor(message, [
    ['微信渠道未绑定', '请先绑定微信后再开启微信推送'],
    ['积分不足', '当前项目积分不足，无法保存定时任务'],
  ])
  return known ?? failureText(message, '保存失败，请重试')
}
