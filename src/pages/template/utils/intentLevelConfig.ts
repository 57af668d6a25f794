/** The intent levels that a template may assign, and their hand-over between the editor and their page. */
import type { IntentLevelConfig } from '@/api/template-records'
import { storage } from '@/platform/storage'
import { listOf } from '@/qv-base/http/dataOf'

export interface IntentLevelConfigInput {
  templateId: string
  readonly: boolean
  intentLevelConfigs: IntentLevelConfig[]
}
export interface IntentLevelConfigResult {
  templateId: string
  intentLevelConfigs: IntentLevelConfig[]
  saved: true
}

export const intentLevelConfigSavedEvent = 'templateIntentLevelConfigSaved'

declare module '@/platform/events' {
  interface Events {
    [intentLevelConfigSavedEvent]: IntentLevelConfigResult
  }
}

const key = 'template-intent-level-config'

/** It is stored, so it survives a reload of the levels' page. */
export const saveIntentLevelConfigInput = (input: IntentLevelConfigInput) => storage.set(key, input)
export const readIntentLevelConfigInput = () => storage.get<IntentLevelConfigInput>(key)

/** Keeps the saved levels for a page that is opened again from the browser's history. */
export const saveIntentLevelConfigResult = ({ templateId, intentLevelConfigs }: IntentLevelConfigResult) =>
  saveIntentLevelConfigInput({ templateId, readonly: false, intentLevelConfigs })

export const normalizeIntentLevelConfigs = (list: unknown): IntentLevelConfig[] =>
  listOf(list as any[])
    .map(entry => ({
      level: String(entry?.level ?? '')
        .trim()
        .toUpperCase(),
      enabled: entry?.enabled !== false,
    }))
    .filter(({ level }) => level)

export const levelLimits = (limit?: { minCount?: unknown; maxCount?: unknown } | null) => ({
  minCount: Math.max(0, Number(limit?.minCount) || 2),
  maxCount: Math.min(26, Math.max(1, Number(limit?.maxCount) || 5)),
})

/** The first `count` letters. Those already `shown` keep their switch; the others take it from `initial`. */
export const buildLevelRows = (
  count: number,
  initial: IntentLevelConfig[],
  shown: IntentLevelConfig[] = [],
) =>
  [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'.slice(0, count)].map(
    (level, index) =>
      shown[index] ?? { level, enabled: initial.some(one => one.level === level && one.enabled) },
  )
