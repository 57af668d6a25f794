/** Templates by which the AI writes summaries. */
import { AppConfig, isLunexEdition } from '@/config/baseUrl'
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import {
  classifyValidationScene,
  TemplateDraftStatus,
  type EffectValidatePayload,
  type SceneOption,
  type SourceCatalogueGroup,
  type TemplateDetail,
  type TemplateOwnerType,
  type TemplateSavePayload,
  type ValidateTask,
} from './template-records'

const base = `${servicePrefixes.TEMPLATE}/api/template`
type Options = Pick<HttpRequestOptions, 'isShowToast'>

export interface SummaryTemplate {
  id: string
  /** Also the title of the summary that it writes. */
  templateName: string
  content?: string
  level1Type?: string
  /** The scene, or several. */
  level2Type?: string | string[]
  /** 1, true or "true": written by people; any other is the tenant's. */
  isCustom?: number | boolean | string
  isPreset?: number
  /** The template has already been run on the record that the list was requested for. */
  isUse?: boolean
  userName?: string
  questionUserName?: string
  iconUrl?: string
  previewUrl?: string
  shareFrom?: string
  updaterName?: string
  dataSource?: string
  draftStatus?: number
  estateName?: string
  lastPublishTime?: string
  updateTime?: string
}
export interface TemplateLists {
  customTemplateList: SummaryTemplate[]
  generalTemplateList: SummaryTemplate[]
  /** The categories; `value` is sent as `level1Type`. */
  level1List: { name: string; value: string }[]
}

/** `dataSource` "logic": for live receptions. `bizId`: the record that a template is wanted for. */
export const fetchTemplateList = (
  params: { level1Type?: string; dataSource?: string; bizId?: string; bizType?: string | number } = {},
  options?: Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>,
) => GET<TemplateLists>({ url: `${base}/list`, params, ...options })

export const isCustomTemplate = ({ isCustom }: Pick<SummaryTemplate, 'isCustom'>) =>
  isCustom === 1 || isCustom === true || isCustom === 'true'

/** The items of a data source, as a list or inside a record. */
export async function fetchSourceOptions(sourceCode: string): Promise<Record<string, any>[]> {
  const url = `${base}/data-source/options`
  const { data } = await GET({ url, params: { sourceCode, pageNo: 1, pageSize: 1000 } })
  return [data, data?.list, data?.records, data?.items, data?.content].find(Array.isArray) ?? []
}

export const fetchSceneDataSources = (sceneCode: string) =>
  GET<SourceCatalogueGroup[]>({ url: `${base}/scene/data-source/list`, params: { sceneCode } })

export const checkPersonalKnowledgeFiles = (fileIds: string[]) =>
  POST<{ fileId: string; exists: boolean }[]>({
    url: `${servicePrefixes.RESOURCES}/files/personal/exists`,
    params: { fileIds },
  })

export const fetchIndustrySceneListApi = (industryCode: number) =>
  POST<SceneOption[]>({ url: `${base}/industry/scene/list`, params: { industryCode } })

export const fetchCustomTemplateDetail = (templateId: string) =>
  GET<TemplateDetail>({ url: `${base}/custom/detail`, params: { templateId } })

export const fetchGeneralTemplateDetail = (templateId: string) =>
  GET<TemplateDetail>({ url: `${base}/general/detail`, params: { templateId } })

export const fetchTemplateDraftDetail = (historyId: string) =>
  GET<TemplateDetail>({ url: `${base}/draft/detail`, params: { historyId } })

export async function fetchTemplateDetail(templateId: string, isCustom: boolean): Promise<TemplateDetail> {
  const { data } = await (isCustom ? fetchCustomTemplateDetail : fetchGeneralTemplateDetail)(templateId)
  if (!data) throw new Error('获取模板详情失败')
  return data
}

export const latestHistoryId = (detail: TemplateDetail) =>
  String(detail.latestDraftDetail?.historyId ?? '').trim()

/** The detail with its draft laid over it, once that draft has been checked. Blank fields of the draft don't count. */
export async function resolveTemplateDetailData(detail: TemplateDetail): Promise<TemplateDetail> {
  const historyId = latestHistoryId(detail)
  if (!(Number(detail.draftStatus) > TemplateDraftStatus.unpublished) || !historyId) return detail
  const { data } = await fetchTemplateDraftDetail(historyId)
  // The description is the one text that a user can empty on purpose.
  const filled = Object.entries(data ?? {}).filter(
    ([field, value]) => value != null && (value !== '' || field === 'content'),
  )
  return { ...detail, ...Object.fromEntries(filled) }
}

export const ownerTypeOf = (isCustom: boolean): TemplateOwnerType =>
  isCustom ? 'custom_template' : 'general_template'

export const restoreGeneralTemplate = (templateId: string) =>
  POST({ url: `${base}/general/restore-default`, params: { templateId } })

export const deleteTemplate = (id: string) => POST({ url: `${base}/custom/delete`, params: { id } })

export const deleteTemplateDraft = (params: { ownerType: TemplateOwnerType; templateId: string }) =>
  POST({ url: `${base}/draft/delete`, params })

/** People can empty the description only. Any other empty field is one that the server didn't send, and keeps. */
const publishTo =
  (url: string) =>
  ({ content, ...others }: TemplateSavePayload) => {
    const known = Object.fromEntries(Object.entries(others).filter(([, value]) => value !== ''))
    return POST({ url: base + url, params: { ...known, content }, isFormatParams: false })
  }
export const publishGeneralTemplate = publishTo('/general/publish')
export const publishCustomTemplate = publishTo('/custom/publish')

const task = `${base}/effect/validate/task`

export const createValidateTask = (params: EffectValidatePayload) =>
  POST<ValidateTask>({ url: `${task}/create`, params })

export const createValidateTaskWithDraft = (params: EffectValidatePayload & { draftFromHistoryId: string }) =>
  POST<ValidateTask>({ url: `${task}/create-with-draft`, params })

export const terminateValidateTask = (params: { taskId: string; runId: string }, options?: Options) =>
  POST({ url: `${task}/terminate`, params, ...options })

export const validateTaskStreamUrl = () => `${AppConfig.vorane}${task}/stream`
export const promptPolishStreamUrl = () => `${AppConfig.vorane}${base}/prompt/polish/stream`

export const describePhoto = (url: string) =>
  GET<{ title?: string; context?: string }>({
    url: `${servicePrefixes.TEMPLATE}/photo/describe`,
    params: { url },
  })

export const fetchIntentLevelCountLimit = () =>
  GET<{ minCount?: number; maxCount?: number }>({ url: `${base}/customer-intent/level/count/limit` })

/** A sample record to check a template on, from the service that keeps the scene's records. */
export async function validateTemplateOne(params: { sceneCode: string }) {
  const sceneCode = params.sceneCode.trim()
  const { CUSTOMER, FOLLOW, LUNEX_AUDIO, VORANE_AUDIO } = servicePrefixes
  const services: Record<string, string | false> = {
    customer: sceneCode.startsWith('customer') && `${CUSTOMER}/customer`,
    follow: `${FOLLOW}/bff/followups/customer:list`,
    note: `${isLunexEdition() ? LUNEX_AUDIO : VORANE_AUDIO}/app/note`,
  }
  const service = services[classifyValidationScene(sceneCode)]
  if (!service) throw new Error(`未支持的模板调试场景：${sceneCode}`)
  return POST({ url: `${service}/template-validate-one`, params })
}
