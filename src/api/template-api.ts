/** Templates by which the AI writes summaries. */
import { GET, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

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
  /** It has already been run on the record that the list was asked for. */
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
) => GET<TemplateLists>({ url: `${servicePrefixes.TEMPLATE}/api/template/list`, params, ...options })

export const isCustomTemplate = ({ isCustom }: Pick<SummaryTemplate, 'isCustom'>) =>
  isCustom === 1 || isCustom === true || isCustom === 'true'

/** The items of a data source, as a list or inside a record. */
export async function fetchSourceOptions(sourceCode: string): Promise<Record<string, any>[]> {
  const url = `${servicePrefixes.TEMPLATE}/api/template/data-source/options`
  const { data } = await GET({ url, params: { sourceCode, pageNo: 1, pageSize: 1000 } })
  return [data, data?.list, data?.records, data?.items, data?.content].find(Array.isArray) ?? []
}
