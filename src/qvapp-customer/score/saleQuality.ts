/*
 * Builds the sales-talk quality tabs of a visit. `loadQualityTabs` reads the configured models and
 * the visit's quality card side by side, then loads the card's data per model and has `modelView`
 * turn it into display values. The edition decides which service answers. When nothing can be
 * shown, the result has no tabs and a notice gives the reason.
 */
import { getLunexVisit, getLunexVisitCardData } from '@/api/speechModelApi'
import { visitScoreApi, type ScoreTypeConfig } from '@/api/visitScoreApi'
import { getVisitDetail, type VisitDetail } from '@/api/visitor-order'
import { isLunexEdition } from '@/config/baseUrl'
import { reportError } from '@/platform/log'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { serviceGet } from '@/qv-base/http/serviceRequest'
import { sameId } from '@/utils/ids'

export interface SpeechTag {
  dimensionId?: string
  speechId?: string
  speechName?: string
  hasSelected?: number
  matches?: { audioId?: string; fileId?: { audioId?: string } | null }[]
  audioIds?: string[]
  audioId?: string
}
export interface QualityCardData {
  dimensionReaches?: { id?: string; name?: string; rate?: number; speechScore?: number }[]
  models?: { id: string; modelName?: string; versionNoText?: string; modelRule?: number }[]
  modelId?: string
  speechTags?: SpeechTag[]
}

/**
 * As a configured model id this selects every model the card has, so the ids then come from the
 * card's own answer.
 */
const allModels = '0'
/**
 * Compares ids as trimmed text and drops null, undefined and blank ones: [7, ' 7', null] gives
 * ['7']. The number 0 is kept as '0'.
 */
const distinctIds = (ids: unknown[]) => [...new Set(ids.map(id => String(id ?? '').trim()).filter(Boolean))]

/** The list comes bare, or under `data` or `scoreTypeList`. */
export const configItems = (config: any): (ScoreTypeConfig & { score?: unknown })[] =>
  [config, config?.data, config?.scoreTypeList].find(Array.isArray) ?? []

/**
 * A tag can carry its recordings in a list, as a single id, or inside its matches, where `fileId`
 * may be null. The same recording found in several places is listed once.
 */
export const speechAudioIds = ({ audioIds, audioId, matches }: SpeechTag) =>
  distinctIds([
    ...(audioIds ?? []),
    audioId,
    ...listOf(matches).flatMap(match => [match.audioId, match.fileId?.audioId]),
  ])

/**
 * Called without data it yields an empty view, which is what a model that failed to load shows.
 */
function modelView({ dimensionReaches, modelId, speechTags, ...data }: QualityCardData = {}) {
  const models = listOf(data.models)
  // When no model matches the data's `modelId`, the first one decides how the figures are read.
  const model = models.find(({ id }) => sameId(id, modelId)) ?? models[0]
  // Rule 2 counts in points and takes `speechScore` as it is. Otherwise `rate` is a fraction:
  // 0.456 becomes 45.6 and is shown as 46%, while `value` stays unrounded.
  const isScore = Number(model?.modelRule) === 2
  const suffix = isScore ? '分' : '%'
  const list = listOf(dimensionReaches).map(reach => {
    const value = isScore ? Number(reach.speechScore) || 0 : (Number(reach.rate) || 0) * 100
    // Unnamed speeches are numbered after filtering, so the count starts at 1 within each
    // dimension.
    const speeches = listOf(speechTags)
      .filter(tag => sameId(tag.dimensionId, reach.id))
      .map((tag, at) => ({
        speechId: tag.speechId,
        speechName: tag.speechName || `话术${at + 1}`,
        isDone: Number(tag.hasSelected) === 1,
        audioIds: speechAudioIds(tag),
      }))
    return { name: reach.name ?? '', value, metricText: `${Math.round(value)}${suffix}`, speeches }
  })
  const modelOptions = models.map(({ id, modelName, versionNoText }) => ({
    id,
    label: modelName && [modelName, versionNoText].filter(Boolean).join(' '),
  }))
  return {
    list,
    suffix,
    metricLabel: isScore ? '得分' : '执行率',
    modelOptions,
    currentModelId: model?.id ?? modelId ?? '',
  }
}

/** The sales-talk quality is a card of the visit. The setting is for servers whose visits name their cards by type only. */
async function qualityCardOf(visitId: string): Promise<string | number | undefined> {
  const setting = import.meta.env.VITE_QUALITY_CARD
  // A setting takes precedence over the visit's own card and spares the request for the visit.
  if (setting) return setting
  const answer = await (isLunexEdition() ? getLunexVisit({ id: visitId }) : getVisitDetail(visitId))
  const detail: VisitDetail | undefined = dataOf(answer)
  const card = listOf(detail?.cards).find(({ type }) => type === 'analyze')
  return card?.cardId ?? card?.id
}

/**
 * Without a `modelId` the request names no model, and the answer's own `modelId` tells which one
 * its figures belong to. The card data lies in a `data` field inside the unwrapped answer; if
 * missing, the view is empty.
 */
async function loadModel(cardId: string | number, visitId: string, modelId?: string) {
  const params = { cardId, visitId, modelId }
  const answer = await (isLunexEdition()
    ? getLunexVisitCardData(params)
    : serviceGet({ url: '/app/visit/card/data', params }))
  return modelView((dataOf(answer) as { data?: QualityCardData } | null)?.data ?? {})
}

/** One tab for each sales-talk model, or a notice that says why there are none. */
export async function loadQualityTabs(visitId?: string, customerId?: string) {
  if (!visitId) return { tabs: [], notice: '缺少来访记录' }
  // Both requests are needed, so a rejection of either rejects the whole call, unlike a failure of
  // a single model below.
  const [{ data }, cardId] = await Promise.all([
    visitScoreApi.visitScoreFindConfig({ customerId }),
    qualityCardOf(visitId),
  ])
  // Only the configuration entry of type 1 counts; `Number` lets it arrive as text.
  const configured = listOf(listOf(configItems(data)).find(({ type }) => Number(type) === 1)?.scoreModelList)
  const chosen = distinctIds(configured.map(({ modelId }) => modelId))
  if (!chosen.length) return { tabs: [], notice: '暂无销讲模型配置' }
  if (!cardId) return { tabs: [], notice: '暂无销讲模型数据' }

  // This one answer serves twice: its options give the list of tabs, and it is itself the view of
  // its current model, which is therefore not loaded again.
  const first = chosen.includes(allModels) ? await loadModel(cardId, visitId) : undefined
  const ids = first ? distinctIds(first.modelOptions.map(({ id }) => id)) : chosen
  const tabs = await Promise.all(
    ids.map(async id => {
      // A model that fails to load is reported and keeps an empty tab, so the other tabs still
      // appear.
      const view =
        first && sameId(first.currentModelId, id)
          ? first
          : await loadModel(cardId, visitId, id).catch(error => {
              reportError('pitch rate', error)
              return modelView()
            })
      const { modelName, name } = configured.find(({ modelId }) => sameId(modelId, id)) ?? {}
      // The loaded name with its version comes first, then the names in the configuration, and
      // last 模型 with the id, so a tab is not left without a label.
      const label =
        view.modelOptions.find(option => sameId(option.id, id))?.label || modelName || name || `模型${id}`
      return { value: id, label, view }
    }),
  )
  // The notice matters when all models were requested and the card returned none, as `tabs` is
  // then empty.
  return { tabs, notice: '暂无销讲模型数据' }
}
