/*
 * Translates between a template as the server describes it and the form that the editor works on.
 * `formOf` fills gaps with empty text, so an empty detail gives a blank form, and
 * `buildSavePayload` turns a form and its data sources into what is saved.
 */
import type {
  DataSourceEntry,
  TemplateConfig,
  TemplateDetail,
  TemplateSavePayload,
} from '@/api/template-records'
import { listOf } from '@/qv-base/http/dataOf'
import { firstText, recordOf } from '@/utils/looseFields'
import { buildSubmitPrompt, parsePromptTags } from '../utils/promptTags'

export const editorId = 'template-editor'
export const newTemplateName = '自定义模板'

/**
 * Records name this field in different ways, and the spellings are tried in the order given.
 */
export const level1TypeOf = (record: unknown) => firstText(record, 'level1Type', 'level1_code', 'level1Code')

export const formOf = (detail: TemplateDetail) => ({
  templateName: detail.templateName ?? '',
  content: detail.content ?? '',
  level1Type: level1TypeOf(detail),
  sceneCode: firstText(detail, 'sceneCode', 'level2Type'),
  sceneName: firstText(detail, 'sceneName', 'level2Name'),
  /** The prompt without its tags. */
  llm: parsePromptTags(detail.llm).cleanLlm,
  systemLlm: detail.systemLlm || detail.templateConfig?.systemLlm || '',
  templateConfig: recordOf(detail.templateConfig) as TemplateConfig,
})
export type TemplateForm = ReturnType<typeof formOf>

/**
 * The prompt goes out twice: `llm` at the top is combined with the data sources, while the one in
 * `templateConfig` is the plain text. There the form's values follow the spread, so they replace
 * older ones.
 */
export function buildSavePayload(
  templateId: string,
  form: TemplateForm,
  dataSourceList: DataSourceEntry[],
): TemplateSavePayload {
  const { content, level1Type, sceneCode, sceneName, llm, systemLlm, templateConfig } = form
  const templateName = form.templateName.trim()
  const intentLevelConfigs = listOf(templateConfig.intentLevelConfigs)
  return {
    templateId,
    templateName,
    content,
    level1Type,
    level2Type: sceneCode,
    sceneName,
    llm: buildSubmitPrompt(llm, dataSourceList),
    systemLlm,
    templateConfig: { ...templateConfig, templateName, content, llm, systemLlm, intentLevelConfigs },
    dataSourceList,
  }
}
