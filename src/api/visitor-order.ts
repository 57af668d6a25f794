/** Requests about badge visits. */
import { reportError } from '@/platform/log'
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { serviceGet, servicePut } from '@/qv-base/http/serviceRequest'
import { loadCardPermission } from '@/services/cardRights'
import { getNLP } from '@/utils/cardPermission'

declare module '@/platform/events' {
  interface Events {
    /** A recording was bound to a visit. */
    bindResult: { success: boolean; audioId: string }
  }
}

export interface VisitSpecialForm {
  visitId: string
  visitSpecial: boolean
  visitType?: string
  visitLabel?: string
  specialReason?: string
}

/** `data` 1: an approval has been started. */
export const submitVisitSpecial = (params: VisitSpecialForm) =>
  POST<number>({ url: `${servicePrefixes.DEFAULT}/visit/special`, params, isFormatParams: false })

/** Makes a special visit an ordinary one again. Clinics keep theirs in a service of their own. */
export const restoreVisit = (visitId: string, { isClinic = false } = {}) =>
  POST({
    url: `${isClinic ? servicePrefixes.LUNEX_AI_VOICE : servicePrefixes.DEFAULT}/visit/special`,
    params: { visitId, visitSpecial: false, specialReason: '' },
    isFormatParams: false,
    isShowToast: 'none',
  })

export const changeVisitMajorSale = (params: { visitId: string; majorSaleUserId: string }) =>
  servicePut({ url: '/visit/major-sale', params, isFormatParams: true })

/** An empty list removes everybody. */
export const changeVisitMinorSales = (params: { visitId: string; minorUserIds: string[] }) =>
  servicePut({ url: '/visit/minor-sales', params, isFormatParams: false })

// Models that analyse the recordings of a visit

export interface AnalysisModel {
  id: string | number
  modelName?: string
  /** 1 talk, 2 needs, 3 risks, 4 labels, 6 communication. */
  modelCategory?: number
  /** Shown behind the name. */
  versionNoText?: string
}
export interface VisitDetail {
  models?: AnalysisModel[]
  /** The AI cards. */
  cards?: { cardId?: string | number; id?: string | number; type?: string }[] | null
}

export const getVisitDetail = <Detail = VisitDetail>(id: string, options?: { isShowToast: 'none' }) =>
  serviceGet<Detail>({ url: `/app/visit/${encodeURIComponent(id)}`, ...options })

/** Whether a language model reads the project's recordings. Also refreshes the stored permission codes. */
export async function fetchIsNlpModel() {
  const codes = await loadCardPermission().catch(error => reportError('badge permission', error))
  return getNLP(codes ?? [])
}

export const fetchAvailableAnalysisModels = () =>
  GET<AnalysisModel[]>({ url: `${servicePrefixes.DEFAULT}/model/available/list` })

/** `clearCategoryResult`: in place of what models of the same kinds found before. */
export const analyzeVisits = (
  params: {
    ids: string[]
    modelIds: string[]
    analyzeType: number
    clearCategoryResult?: boolean
  },
  options?: { isShowToast: 'none' },
) => POST({ url: `${servicePrefixes.DEFAULT}/visit/analyze`, params, ...options })

/** Models are switched off and run out: which of these can still be used? */
export async function checkAvailableModelIds(
  ids: readonly unknown[],
): Promise<{ status: 'ok' | 'error'; availableIds: string[] }> {
  const asked = ids.map(String)
  if (!asked.length) return { status: 'ok', availableIds: [] }
  try {
    const { data } = await fetchAvailableAnalysisModels()
    const available = new Set((data ?? []).map(({ id }) => String(id ?? '')).filter(Boolean))
    return { status: 'ok', availableIds: asked.filter(id => available.has(id)) }
  } catch (error) {
    reportError('checkAvailableModelIds', error)
    return { status: 'error', availableIds: [] }
  }
}

interface CommunicationModelConfig {
  type?: number | string
  score?: number | string
}
/** Why no model judges the communication of a reception. */
export async function communicationModelUnavailableReason(): Promise<string> {
  const { error, data } = await serviceGet<CommunicationModelConfig[]>({
    url: '/visit-score/find/config',
  })
  if (error || !Array.isArray(data)) return '暂无可用沟通表现模型'
  const config = data.find(({ type }) => Number(type) === 6)
  if (!config) return '项目未配置沟通表现模型'
  return Number(config.score) === 0 ? '沟通表现最高分为0，暂不可分析' : '当前团队暂无生效且启用的沟通表现模型'
}

// Binding recordings to visits

export interface VisitWithCustomer {
  virtuallyVisitId?: string
  visit?: {
    id?: string
    visitTime?: string
    serviceScore?: number
    cusStatus?: number
    majorSaleUser?: { id?: string; name?: string; avatar?: { url?: string } }
  } | null
  customer?: {
    /** In the badge service. */
    id?: string
    name?: string
    phone?: string
    avatar?: { url?: string }
    gender?: number
    intentLevelAi?: string | number
  } | null
}

export const getBindVisitPage = (params: { page: number; size: number; [filter: string]: unknown }) =>
  GET<{ content?: VisitWithCustomer[]; totalPages?: number; total?: number }>({
    url: `${servicePrefixes.DEFAULT}/visit/visit-list`,
    params,
  })

/** The id of a visit's customer in the badge service. */
export const getVisitCustomerId = (params: { visitId: string }) =>
  GET<string>({ url: `${servicePrefixes.DEFAULT}/visit/customer-id`, params })

export const bindVisitAudios = (params: {
  audioId: string
  visitIds: string[]
  rebind?: unknown
  modelIds?: string[]
}) => POST({ url: `${servicePrefixes.DEFAULT}/audio/bind-visits`, params })

/** Hands the visit of a reception to the colleague who received the visitor. */
export const handOverReception = (params: { userId: string; id: string | number }) =>
  GET({ url: `${servicePrefixes.DEFAULT}/app/virtually/visit/colleague-reception`, params, isChange: true })

export const bindReceptionAudios = (params: {
  audioIds: string[]
  visitId?: string
  virtuallyVisitId?: string
}) => POST({ url: `${servicePrefixes.DEFAULT}/app/virtually/visit/virtually-bind-audios`, params })

/** A visit order as the previews before a binding show it. */
export interface PreviewVisitCard {
  visitId?: string
  name?: string
  phone?: string
  visitTime?: string
  visitSpecial?: number
  visitCount?: number
  userId?: string
  userAvatar?: { url?: string } | null
  /** The user may see the phone number and open the visit. */
  hasManageUser?: boolean
}
export interface VisitAnalysisInfo {
  customerInfoVO?: PreviewVisitCard | null
  analyzeModels?: { modelId: string; modelCategory?: number }[] | null
}
export interface AudioVisitGroup {
  audioInfo?: Record<string, any> | null
  customerInfoVOList?: PreviewVisitCard[] | null
}

export const visitDetailInfo = (visitIds: readonly string[]) =>
  POST<VisitAnalysisInfo[]>({ url: `${servicePrefixes.DEFAULT}/visit/detail-info`, params: [...visitIds] })

export const getVisitGroupsOfAudios = (audioIds: readonly string[], options?: { isShowToast: 'none' }) =>
  POST<AudioVisitGroup[]>({
    url: `${servicePrefixes.DEFAULT}/audio/visit-groups`,
    params: [...audioIds],
    ...options,
  })
