/*
 * Checks the input for a new interception task, returning the first problem or an empty string,
 * and tells whether an existing task can still be cancelled.
 */
import type { InterceptionTask, InterceptionTaskInput } from '@/api/super-info-api'
import { toTimestampMs } from '@/utils/date'

export function taskProblem({ region, propertyName, sendNum }: InterceptionTaskInput): string {
  if (!region) return '请选择竞品所在区域'
  if (!propertyName.trim()) return '请输入竞品楼盘名称'
  if (!sendNum) return '请输入发送数量上限'
  // Refuses signs, decimals and leading zeros, so the comparison below gets plain digits.
  if (!/^[1-9]\d*$/.test(sendNum)) return '发送数量上限必须是大于0的正整数'
  return Number(sendNum) < 100 ? '发送数量上限不能低于100条' : ''
}

/** A task can be cancelled in its first five minutes. */
export const canDelete = ({ sendStatus, createTime }: InterceptionTask, now = Date.now()) =>
  sendStatus !== 'CANCELLED' && Boolean(createTime) && now - toTimestampMs(createTime) <= 300_000
