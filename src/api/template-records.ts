/** Records of the template service. */

export const TemplateDraftStatus = {
  none: 0,
  unpublished: 1,
  validating: 2,
  validated: 3,
  failed: 4,
} as const

export interface IntentLevelConfig {
  level: string
  enabled: boolean
}

export interface TemplateConfig {
  llm?: string
  systemLlm?: string
  intentLevelConfigs?: IntentLevelConfig[]
  /** A draft's name and description. */
  templateName?: string
  content?: string
  [stored: string]: unknown
}

/** One chosen item of a source that offers several. */
export interface DataSourceOptionItem {
  id?: string
  optionId?: string
  name?: string
  subTitle?: string
  deleted?: boolean
  [own: string]: unknown
}

export interface DataSourceEntry {
  sourceGroupCode: string
  sourceGroupName: string
  sourceCode: string
  sourceName: string
  sourceCategory: string
  sortOrder: number
  isRequired: number
  status: number
  presetSelected: boolean
  sourceConfig: { id?: string; selectedIds?: string[]; [stored: string]: unknown }
  sourceSnapshot: { selectedItems?: DataSourceOptionItem[]; [stored: string]: unknown }
  sourceKey: string
  sourceSubTitle?: string
  name: string
  /** These three are set for a source that stands in the prompt as a tag. */
  refType?: number
  refId?: string
  token?: string
  deleted?: boolean
  [carriedOver: string]: unknown
}

export interface SourceCatalogueGroup {
  sourceGroupCode: string
  sourceGroupName: string
  children?: Partial<DataSourceEntry>[] | null
}

export interface SceneOption {
  sceneCode: string
  sceneName: string
  level1Type?: string
  level1_code?: string
  level1Code?: string
  description?: string
  disabled?: boolean
}

export interface TemplateDetail {
  templateName?: string
  content?: string
  level1Type?: string
  level1_code?: string
  level1Code?: string
  level2Type?: string
  level2Name?: string
  sceneCode?: string
  sceneName?: string
  /** The prompt with its trailing tags. */
  llm?: string
  systemLlm?: string
  templateConfig?: TemplateConfig
  dataSourceList?: Partial<DataSourceEntry>[]
  draftStatus?: number
  latestDraftDetail?: { historyId?: string }
  validationTaskId?: string
  validationRunId?: string
  /** The record that the last check ran on, as JSON text. */
  bizDataSnapshot?: string
  validationResult?: { rawResult?: string; displayText?: string }
  version?: number
}

export interface TemplateSavePayload {
  /** Empty for a new template. */
  templateId: string
  templateName: string
  content: string
  level1Type: string
  /** The scene code. */
  level2Type: string
  sceneName: string
  llm: string
  systemLlm: string
  templateConfig: TemplateConfig
  dataSourceList: Partial<DataSourceEntry>[]
}

export type TemplateOwnerType = 'custom_template' | 'general_template'

export interface EffectValidatePayload {
  sceneCode: string
  ownerType: TemplateOwnerType
  templateId?: string
  bizType: string
  bizId: string
  bizDataSnapshot: string
  frontendRequestId: string
  targetVersionType: 'draft'
  templateConfig: TemplateConfig
  dataSourceList: DataSourceEntry[]
  vorId?: string
}

export interface ValidateTask {
  taskId?: string
  runId?: string
  templateId?: string
  draftFromHistoryId?: string
}

/** 1 on, 0 off; also sent as text. */
export type AlertWays = Record<
  'appNotificationOn' | 'smsNotificationOn' | 'phoneNotificationOn',
  number | string
>
export interface AlertConfig extends Partial<AlertWays> {
  id?: string
  templateId?: string
  sceneCode?: string
  llm?: string
  dataSourceList?: Partial<DataSourceEntry>[]
  userIds?: string[]
}
export interface ReminderUser {
  userId: string
  userName?: string
  name?: string
  avatar?: string | { url?: string } | null
  roleCodes?: string[] | string | null
}

export type ValidationSceneKind = 'staff' | 'meeting' | 'follow' | 'note' | 'customer'

const sceneKinds: [RegExp, ValidationSceneKind][] = [
  [/^staff/, 'staff'],
  [/^meeting/, 'meeting'],
  [/^follow/, 'follow'],
  [/^(note|real-|visit|audio)/, 'note'],
]

/** The kind of record that a scene analyses; a scene code begins with it. */
export const classifyValidationScene = (sceneCode: string): ValidationSceneKind =>
  sceneKinds.find(([start]) => start.test(sceneCode.trim()))?.[1] ?? 'customer'
