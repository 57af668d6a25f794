import { getIntentLevels } from '@/vorenza/qv-base/utils/gutils'
import { customerEnums } from './customerEnums'

interface IntentChip {
  title: string
  bgColor: string
  color: string
}

const chip = (level: number, color: string, bgColor: string): IntentChip => ({
  title: customerEnums.intentLevel[level]!,
  bgColor: `var(--${bgColor})`,
  color: `var(--${color})`,
})

const intentLevelColors: Record<string, IntentChip | undefined> = {
  0: chip(0, 'warn', 'warn-soft'),
  1: chip(1, 'on-fill', 'accent'),
  2: chip(2, 'accent', 'accent-soft'),
  3: chip(3, 'ink-3', 'fill'),
  4: chip(4, 'ink-3', 'fill'),
}

/** The chip of a level, given by key or name. The project's own levels rename the built-in ones or add to them. */
export function intentLevelChip(level: unknown): IntentChip | undefined {
  const text = String(level ?? '')
  const own = getIntentLevels().find(one => String(one.fieldKey) === text || one.fieldValue === text)
  if (!own) return intentLevelColors[text]
  return { ...(intentLevelColors[own.fieldKey] ?? intentLevelColors[4]!), title: own.fieldValue }
}
