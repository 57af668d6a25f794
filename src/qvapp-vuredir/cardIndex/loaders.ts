/** One loader per card type. Its requests run one after another. */
import * as api from '@/api/vureDir'
import { reportError } from '@/platform/log'
import { dataOf } from '@/qv-base/http/dataOf'
import type { ServiceAnswer } from '@/qv-base/http/serviceRequest'
import { parseConfig } from '@/qvapp-quantum/utils/condition'
import * as stored from '@/services/vureDirStorage'
import { rowsOf } from '../utils/rows'
import type { BoardCard } from './card'
import { defaultSettings } from './enum'

export interface BoardScope {
  org: Partial<stored.OrgSelection>
  startTime: string
  endTime: string
}

type Loaded = Pick<BoardCard, 'resData' | 'failed'>
/** `totals` are the card's loaded totals, when they may be reused. */
type Loader = (request: api.CardStatRequest, card: BoardCard, totals?: object) => Promise<Loaded>

/** Reads a card's settings; an empty entry is replaced by the defaults. */
function settings<T extends object>(get: () => Partial<T>, set: (value: T) => void, defaults: T): T {
  const found = get()
  if (!Object.keys(found).length) set(defaults)
  // Stored fields win over the defaults. Defaults that only fill a gap are not written back to
  // storage.
  return { ...defaults, ...found }
}

const firstRows = ({ data }: ServiceAnswer) => rowsOf(data).slice(0, 5)

/**
 * An answer has failed when its `data` is undefined; null or an empty list counts as received.
 * With two answers, one failure gives 'part' and two give 'all'. A loader with a single request
 * can therefore never give 'part'.
 */
function loaded(resData: unknown, ...answers: { data?: unknown }[]): Loaded {
  const failures = answers.filter(({ data }) => data === undefined).length
  return { resData, failed: !failures ? undefined : failures < answers.length ? 'part' : 'all' }
}

/** A list that failed is null, which the card tells from an empty one. */
const listOrNull = (answer: ServiceAnswer) => (answer.data ? firstRows(answer) : null)

const loaders: Record<string, Loader> = {
  async base(request, card) {
    const config = parseConfig(card.configData)
    // These settings come with the card itself and overwrite the stored copy, while the other
    // loaders take theirs from storage.
    stored.setBaseConfig(config)
    const params = { ...request, config: JSON.stringify(config) }
    const figures = await api.getBasicDataStat(params)
    const rows = await api.getBasicDataOrgStat(params)
    return loaded({ config: rowsOf(figures.data), list: rows.data ? rowsOf(rows.data) : null }, figures, rows)
  },

  async realtime(request) {
    const { type } = settings(stored.getRealTimeConfig, stored.setRealTimeConfig, defaultSettings.realTime)
    const config = dataOf(await api.getRealTimeReceptionStat({ ...request, type })) ?? {}
    // The stored `type` only goes into the request for the totals. Both lists are read in each
    // run, whichever tile is chosen.
    const received = await api.getRealTimeReceptionPage({ ...request, type: 'reception' })
    const pressed = await api.getRealTimeReceptionPage({ ...request, type: 'forced_order' })
    const resData = { config, list1: listOrNull(received), list2: listOrNull(pressed) }
    // `config` is never undefined here, so it counts as received: if both lists fail, the card is
    // 'part' and not 'all'.
    return loaded(resData, { data: config }, received, pressed)
  },

  async transfer_process(request, _, totals) {
    const { getTransferProcessConfig: get, setTransferProcessConfig: set } = stored
    const { sort, field, typeTab } = settings(get, set, defaultSettings.transfer)
    // Reused totals are wrapped like an answer, so they count as received and a failed list gives
    // 'part'. The same object goes back into `config`, which is how the board recognises it when
    // it looks up the scope the totals were loaded for.
    const stat = totals ? { data: totals } : await api.getTransferProcessStat(request)
    const getPage =
      typeTab.value === 'user' ? api.getTransferProcessUserPage : api.getTransferProcessProjectPage
    // Here the tab picks the endpoint, while `risk_warning` sends its tab as `type` to a single
    // one.
    const rows = await getPage({ ...request, sort, field })
    return loaded({ config: stat.data, list: listOrNull(rows) }, stat, rows)
  },

  async customer_source(request) {
    const { getCustomerSourceConfig: get, setCustomerSourceConfig: set } = stored
    const { typeTab, classifyTab } = settings(get, set, defaultSettings.source)
    const rows = await api.getCustomerSourcePage({
      ...request,
      type: typeTab.value,
      classify: classifyTab.value,
    })
    // `resData` is the list itself, without a `config`, so this card has no totals to reuse.
    return loaded(firstRows(rows), rows)
  },

  async why_not_buy(request) {
    const project = settings<api.OrgNode>(
      stored.getWhyNotBuyConfig,
      stored.setWhyNotBuyConfig,
      defaultSettings.project,
    )
    // `orgNodes` comes after the spread and so replaces the board's selection: this card asks for
    // the one project in its own settings.
    const rows = await api.getResistancePointStat({ ...request, orgNodes: [project] })
    return loaded(firstRows(rows), rows)
  },

  async budget_range(request) {
    const { typeTab } = settings(
      stored.getBudgetRangeConfig,
      stored.setBudgetRangeConfig,
      defaultSettings.budget,
    )
    const rows = await api.getBudgetRangeStat({ ...request, classify: typeTab.value, limitNum: 4 })
    return loaded(rowsOf(rows.data), rows)
  },

  async risk_warning(request, _, totals) {
    const { getRiskWarningConfig: get, setRiskWarningConfig: set } = stored
    const { sort, field, typeTab } = settings(get, set, defaultSettings.risk)
    const stat = totals ? { data: totals } : await api.getRiskStat(request)
    const rows = await api.getRiskStatList({ ...request, type: typeTab.value, sort, field, limitNum: 5 })
    return loaded({ config: stat.data, list: listOrNull(rows) }, stat, rows)
  },
}

/**
 * A card is shown when `hasHide` is 1; a removal sets it to 0. Cards of a type without a loader
 * are left out as well, and `loadCard` relies on that when it looks up the loader. `hasOwn` keeps
 * inherited names such as `toString` from passing as types.
 */
export const isShown = (card: api.DataCard) => card.hasHide === 1 && Object.hasOwn(loaders, card.type)

/** Never rejects: whatever fails inside a loader becomes the card's failure. */
export async function loadCard(
  card: BoardCard,
  { org, ...period }: BoardScope,
  totals?: object,
): Promise<Loaded> {
  // Only the base card asks by `topOrg`; the others send `endOrg`. A selection that lacks the list
  // gives an empty one.
  const orgNodes = (card.type === 'base' ? org.topOrg : org.endOrg) ?? []
  try {
    // The `await` is needed: without it a rejected loader would leave this function uncaught, and
    // the card would get no failure.
    return await loaders[card.type]({ orgNodes, ...period }, card, totals)
  } catch (error) {
    reportError('data card', error, card.type)
    return { resData: undefined, failed: 'all' }
  }
}
