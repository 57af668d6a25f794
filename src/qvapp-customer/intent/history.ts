/** Labels and levels for the history of an intent level. */
import type { CustomerRecord } from '@/api/customerApi'
import type { IntentRecord } from './api'

const upper = (text: unknown) =>
  String(text ?? '')
    .trim()
    .toUpperCase()

export const normalizeLevel = upper

/** Label for the source of a judgement. */
export function judgeSourceLabel({ status, sourceLabel, eventType, sourceType }: IntentRecord): string {
  if ([4, 5].includes(Number(status))) return 'AI（已过期）'
  const label = sourceLabel?.trim()
  if (label) return label === 'AI' ? 'AI判定' : label
  const event = upper(eventType)
  if (event.includes('CONFIRM')) return 'AI待确认'
  if (event.includes('REJUDGE')) return '重新判定'
  if (event.includes('MANUAL') || event.includes('MODIFY')) return '顾问修改'
  if (event.includes('AI') || upper(sourceType).includes('AI')) return 'AI判定'
  return eventType || sourceType || '--'
}

/** The level that a record led to. */
export function recordLevel(record: IntentRecord): string {
  const { afterAiIntentLevel, afterIntentLevel, beforeAiIntentLevel, beforeIntentLevel } = record
  const levels = upper(record.eventType).startsWith('AI_')
    ? [afterAiIntentLevel, afterIntentLevel, beforeAiIntentLevel, beforeIntentLevel]
    : [afterIntentLevel, afterAiIntentLevel, beforeIntentLevel, beforeAiIntentLevel]
  return levels.find(Boolean) ?? ''
}

/** The levels that the user can choose. */
export const levelsOf = (items: readonly { value?: string; status?: number }[] = []) =>
  items
    .filter(({ status }) => Number(status) === 1)
    .map(({ value }) => normalizeLevel(value))
    .filter(Boolean)

/** Id of the profile field that holds comments on the level; "" if there is none. */
export const intentFieldId = ({ tagClassList }: Partial<CustomerRecord>): string => {
  const tag = (tagClassList ?? [])
    .flatMap(({ tags }) => tags ?? [])
    .find(({ code }) => String(code ?? '').trim() === 'intent_level')
  return String(tag?.fieldId ?? '').trim()
}
