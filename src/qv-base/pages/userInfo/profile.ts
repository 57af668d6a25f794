/** What the profile page shows of the user, and what it accepts. */
import { VoiceprintStatusKind } from '../../http/interfaces/voiceprint'

const mostYears = 99

/** The empty text clears the value. */
export function readWorkYears(typed: string): { value: number | '' } | { problem: string } {
  const text = typed.trim()
  // Has to come before `Number`, which turns the empty text into 0: a cleared field would then
  // count as 0 years.
  if (!text) return { value: '' }
  const value = Number(text)
  // Catches NaN from 'abc' as well as Infinity from '1e999'. Fractions pass, so '2.5' gives 2.5.
  if (!Number.isFinite(value)) return { problem: '请输入正确的工作年限' }
  if (value > mostYears) return { problem: '工作年限不能超过99' }
  return value < 0 ? { problem: '工作年限不能为负数' } : { value }
}

/**
 * `Number('null')` is NaN, which `||` replaces by 0 just as it does for an empty text.
 */
export const workYearsText = (years: unknown) => `${Number(years) || 0}年`

/** What stands in the input at first. */
export const editableText = (value: unknown) =>
  value === undefined || value === null || value === 'null' ? '' : String(value)

export const voiceprintTexts: Record<VoiceprintStatusKind, string> = {
  [VoiceprintStatusKind.EMPTY]: '未录制',
  [VoiceprintStatusKind.PROCESSING]: '生成中',
  [VoiceprintStatusKind.ACTIVE]: '已生效',
  [VoiceprintStatusKind.FAILED]: '生成失败',
  [VoiceprintStatusKind.RERECORD_PROCESSING]: '更新中',
  [VoiceprintStatusKind.RERECORD_FAILED]: '更新失败',
}

const voiceprintRoutes: Record<string, string> = {
  PROCESSING: '/qv-base/pages/voiceprint/task',
  FAILED: '/qv-base/pages/voiceprint/task',
  ACTIVE: '/qv-base/pages/voiceprint/detail',
}

/**
 * A missing record becomes `{}` and its status '', which has no route, so it leads to the index
 * page as 'NONE' does. Null would throw here.
 */
export const voiceprintRoute = ({ status = '' }: { status?: string } = {}) =>
  voiceprintRoutes[status] ?? '/qv-base/pages/voiceprint/index'
