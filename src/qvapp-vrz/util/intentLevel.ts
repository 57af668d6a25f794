import { getIntentLevels } from '@/vorenza/qv-base/utils/gutils'
import { customerEnums } from './customerEnums'

const grades: Record<string, string | undefined> = { 0: 'A', 1: 'B', 2: 'C', 3: 'D' }

/** The module's levels run from 0, the hottest. `IntentLevel` takes its colour from the letter. */
export const intentGrade = (level: unknown) => grades[String(level ?? '')] ?? 'E'

/** The `IntentLevel` of a level, given by key or name. The project's own levels rename the built-in ones or add to them. */
export function intentLevelTag(level: unknown): { text: string; level: string } | undefined {
  const key = String(level ?? '')
  const own = getIntentLevels().find(one => String(one.fieldKey) === key || one.fieldValue === key)
  const text = own?.fieldValue ?? customerEnums.intentLevel[key]
  return text ? { text, level: intentGrade(own?.fieldKey ?? key) } : undefined
}
