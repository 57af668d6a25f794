/** What each type of card requests. A loader's requests go out one after another and end at the first failure. */
import { getAivoicePermission } from '@/api/aiVoicePermission'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { hasPermissionCode } from '@/utils/cardPermission'
import { sameId } from '@/utils/ids'
import { quantumApi, type QuantumRequestName } from '../api/quantumApi'
import { DEFAULT_TIME_FIELD, normalizeCommunicationConfig, parseConfig } from '../utils/condition'
import type { BoardCard, BoardCardRequest, CardPatch } from './card'

/** What a board remembers between loads. `marketingAuth`: 0 not asked yet, 1 may add sales talk, 2 may not. */
export interface BoardMemory {
  marketingAuth: number
}

/**
 * What a loader gets besides the request. `patch` tells which tab is on show, and `memory` is the
 * board's own object, so what a loader writes there lasts beyond the load.
 */
interface Load {
  patch: CardPatch
  memory: BoardMemory
  /** Sets what the card shows if a later request fails. */
  keep<T>(partial: T): T
}
/**
 * A loader signals failure by rejecting. It may resolve to null, which `loadCard` stores as an
 * empty record.
 */
type Loader = (request: BoardCardRequest, load: Load) => Promise<unknown>

/**
 * Unwraps the answer's `data`. That may be null, which is why callers use `??`, `?.` or `listOf`.
 * A refused request rejects through the loader up to `loadCard`.
 */
const ask = async <Name extends QuantumRequestName>(name: Name, body?: object) =>
  (await quantumApi[name](body)).data
/**
 * `{"limit":6}` gives 6; a limit that is missing, zero or not a number gives 10.
 */
const sizeOf = ({ config }: BoardCardRequest) => Number(parseConfig(config).limit) || 10
const periodOf = ({ dateType, startTime, endTime }: BoardCardRequest) => ({ dateType, startTime, endTime })
/**
 * Must be spread after the request, so that it replaces the time field chosen on the board.
 */
const byVisitTime = { timeType: DEFAULT_TIME_FIELD }

/**
 * For cards that show the answer to a single request as it is. `fields` win over those of the
 * request.
 */
const record =
  (name: QuantumRequestName, fields = {}): Loader =>
  request =>
    ask(name, { ...request, ...fields })

const ranking =
  (name: QuantumRequestName): Loader =>
  async (request, { keep }) => {
    // Without this a failed ranking would be stored as `{}`, where a loaded one is an array.
    keep([])
    return listOf(await ask(name, { ...request, ...byVisitTime }))
  }

const byOrdinal =
  (name: QuantumRequestName): Loader =>
  async (request, { patch }) => {
    // The tab is returned along with the rows. `loadCard` uses the stored data as the next patch
    // when it gets none, and that is how a later load stays on this tab.
    const visitType = patch.visitType || 'first'
    const { content, total } = (await ask(name, { ...request, visitType, size: sizeOf(request) })) ?? {}
    return content ? { content, total, visitType } : {}
  }

/**
 * For cards about one model out of a list: reads the list, then the figures of the chosen model,
 * then the time of the last sync. Each step keeps what it has before the next request goes out.
 */
const byModel =
  (modelCategory: 1 | 2, stat: QuantumRequestName, syncTime: QuantumRequestName): Loader =>
  async (request, { keep }) => {
    const modelList = listOf(await ask('pinModelList', { ...request, modelCategory }))
    if (!modelList.length) return {}
    keep({ modelList })
    const wanted = parseConfig(request.config).modelId
    // The configured model counts only while it is listed. With models 12 and 13, a configured 13
    // stays, and an id that is gone gives way to 12.
    const modelId = modelList.some(model => sameId(wanted, model.modelId)) ? wanted : modelList[0].modelId
    const figures = await ask(stat, { ...request, modelId })
    // For category 2 the id is set once more after the figures, so a `modelId` among them cannot
    // replace the chosen one; for category 1 it would. If the sync time fails, the figures stay
    // with an empty time.
    const result = keep({
      modelList,
      modelId,
      ...figures,
      ...(modelCategory === 2 && { modelId }),
      lastTime: '',
    })
    return { ...result, lastTime: await ask(syncTime) }
  }

const communication: Loader = async (request, { keep }) => {
  // Nothing later replaces this, so a failure at either request leaves the same record.
  keep({ failed: true })
  const config = normalizeCommunicationConfig(request.config)
  const { tenantId, estateId } = request
  const modelList = listOf(await ask('communicationModelList', { tenantId, estateId }))
  // Unlike in `byModel`, a configured model wins even when the list lacks it. Otherwise the first
  // model that has an id is taken.
  const modelId = config.modelId || modelList.find(one => one.modelId)?.modelId
  if (!modelId) return { noModel: true }
  // An empty list proves nothing about the model, so the card is marked only when there is a list
  // without it.
  const modelDisabled = modelList.length > 0 && !modelList.some(model => sameId(modelId, model.modelId))
  const figures = await ask('communicationCardStat', { ...request, config: JSON.stringify(config), modelId })
  return { ...(modelList.length && { modelList }), modelId, modelDisabled, ...figures }
}

const loaders: Record<string, Loader> = {
  focus: record('dataResistancePoint'),
  usage: record('dataUsageData'),
  // Shares its request with `usage` and takes just the `user` part.
  beta_usage: async request => (await ask('dataUsageData', request))?.user,
  work_performance: record('dataJobPerformance'),
  visit: record('dataVisit'),
  follow: record('dataFollow'),
  portrait_insight: record('portraitInsightCard'),
  intent: record('intentCard'),
  deal: record('dealCard'),
  lunex_visit: record('lunexVisitCustomerTotal', byVisitTime),
  lunex_deal: record('lunexDealCustomerStats', byVisitTime),
  lunex_risk: record('lunexRiskCard', byVisitTime),
  lunex_recording: record('lunexRecordingExecutionCard', byVisitTime),
  lunex_panke: record('lunexPankeExecutionCard', byVisitTime),
  lunex_plan: record('lunexPlanExecutionCard', byVisitTime),
  lunex_focus: ranking('lunexFocusCard'),
  lunex_untraded: ranking('lunexUntradedReasonCard'),
  lunex_special: ranking('lunexSpecialVisitCard'),
  // Sends the period instead of the whole request, so neither the estate nor the customer filter
  // applies to this card.
  golden_usage: request => ask('lunexGoldenUsageCard', { ...periodOf(request), ...byVisitTime }),
  vorclaw_usage: request => ask('vorclawUsageCard', periodOf(request)),
  sales_speech: byModel(1, 'cardStat', 'lastSyncTime'),
  demand_speech: byModel(2, 'needCardStat', 'needLastSyncTime'),
  communication_performance: communication,
  selling_point: byOrdinal('projectSaleStat'),
  demand: byOrdinal('demandStat'),
  special_visit: async request => ({
    content: await ask('visitStat', { ...request, size: sizeOf(request) }),
  }),

  async receiption_time(request, { keep }) {
    const result = keep({ list: await ask('visitTimerStat', request) })
    return { ...result, ...(await ask('avgStat', request)) }
  },

  async work_quality(request, { keep }) {
    // Sent before the totals are awaited, so neither request waits for the other. The empty
    // handler keeps an early rejection from counting as unhandled; `await lists` still throws it.
    const lists = ask('workQualityuserStat', request)
    // Its failure is reported below, unless the totals fail first.
    lists.catch(() => {})
    const totals = keep(await ask('workQualityStat', request))
    const { serviceScoreList, visitTimerList } = (await lists) ?? {}
    return { ...totals, serviceScoreList, visitTimerList }
  },

  async sales_speech_stat(request, { memory }) {
    // 0 is falsy, so the permission is asked on the first load; 1 and 2 skip the question from
    // then on. If asking fails, the value stays 0 and the next load asks again.
    memory.marketingAuth ||= hasPermissionCode((await getAivoicePermission()).data, '@app:av:op:rhetoric')
      ? 1
      : 2
    return { ...(await ask('rhetoricCardStat', request)), marketingAuth: memory.marketingAuth }
  },

  async sales_hot_word(request, { patch, keep }) {
    let { dimensions } = patch
    // With `upList` the card has sent its dimensions along, and only the words are requested.
    if (!patch.upList) {
      const list = listOf(await ask('hotWordsDimensionList'))
      if (!list.length) return {}
      dimensions = [{ dimensionId: '', dimensionName: '全部' }, ...list]
    }
    keep({ dimensions })
    const dimensionId = patch.dimensionId ?? ''
    const page = await ask('hotWordsStatList', { ...request, size: sizeOf(request), dimensionId })
    // `upList` is not part of the result, so a load that falls back on the stored data reads the
    // dimensions again.
    return { dimensions, content: listOf(page?.content), total: page?.total, dimensionId }
  },

  async risk_warning(request, { patch, keep }) {
    // The tab on show comes first, then the first configured dimension, then `all`.
    const dimension = patch.dimension || listOf(parseConfig(request.config).dimensionList)[0] || 'all'
    // Kept before the rows are requested: if they fail, the count and its tab remain. A missing
    // count becomes 0.
    const count = keep({ num: (await ask('riskAllStat', { ...request, dimension }))?.num ?? 0, dimension })
    const page = await ask('riskStat', { ...request, dimension, size: sizeOf(request) })
    return { ...count, content: page?.content, total: page?.total }
  },
}

/**
 * `Object.hasOwn` keeps a type such as `constructor` from being found on the prototype and taken
 * for a loader.
 */
export const isLoadable = (card: BoardCard) => Boolean(card.hasUse) && Object.hasOwn(loaders, card.type)

/** Returns the fields to store in the card. Never rejects. Without a `patch` the tab on show stays. */
export async function loadCard(
  card: BoardCard,
  request: BoardCardRequest,
  memory: BoardMemory,
  patch: CardPatch = card.resData ?? {},
): Promise<Partial<BoardCard>> {
  // Holds the argument of the loader's last `keep`. Calls replace one another and are not merged,
  // so a loader must pass everything it wants to retain.
  let kept: unknown
  try {
    const resData = await loaders[card.type](request, { patch, memory, keep: partial => (kept = partial) })
    return { resData: resData ?? {}, loadFailed: false }
  } catch (error) {
    reportError('card data', error, card.type)
    // A communication card that already shows figures keeps them: the user gets a toast, and the
    // empty result changes no field. After its data has been blanked, the card fails like the
    // others.
    if (card.type === 'communication_performance' && card.resData && !card.loadFailed) {
      showToast(failureText(error, '加载失败，请重试'))
      return {}
    }
    return { resData: kept ?? {}, loadFailed: true }
  }
}
