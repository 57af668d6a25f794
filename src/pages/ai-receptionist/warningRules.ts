import { textOf } from '@/utils/looseFields'
import type { StrategySelection } from './api'

export interface StrategyCard {
  value: string
  title: string
  active: boolean
}
export interface DurationCard {
  minutes: number
  title: string
  active: boolean
}

export function strategyCards({ checkedStrategyTemplateId, effectiveStrategies }: StrategySelection) {
  if (!Array.isArray(effectiveStrategies)) return []
  return effectiveStrategies.map(({ strategyTemplateId, strategyTemplateName }): StrategyCard => ({
    value: textOf(strategyTemplateId),
    title: textOf(strategyTemplateName),
    active: textOf(strategyTemplateId) === textOf(checkedStrategyTemplateId),
  }))
}

const offeredMinutes = [1, 3, 5, 10]
const usualMinutes = 3

/** Up to three decimals, so that the way back gives the same seconds. */
export const minutesOf = (seconds: unknown) =>
  Math.round(((Number(seconds) || 0) / 60) * 1000) / 1000 || usualMinutes
export const secondsOf = (minutes: number) => Math.round(minutes * 60)

/** A length that somebody has set elsewhere stands among those on offer. */
export function durationCards(minutes: number): DurationCard[] {
  return [...new Set([...offeredMinutes, minutes])]
    .sort((a, b) => a - b)
    .map(one => ({ minutes: one, title: `${one}分钟`, active: one === minutes }))
}
