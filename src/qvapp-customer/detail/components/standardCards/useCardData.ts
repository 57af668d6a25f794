/*
 * Loads the data of cards through the proxy and keeps data, loading flag and error per card type
 * in reactive records. Loading a card and changing its parameters both lay the card's parameters
 * over the global ones and end in `load`, which numbers the requests of each type so that only the
 * newest writes state. The configuration stays with the host: it is read through `source` on each
 * call and changed by handing out a new list. `fetchCardData` alone touches none of this state; it
 * returns the answer or throws.
 */
import { reactive } from 'vue'
import { fetchDetailCardData, type CardRequest } from '@/api/detailCardApi'
import { logNote, reportError } from '@/platform/log'
import type { CardConfig } from './cardSettings'

type Params = Record<string, any>
export type ParamTransform = (type: string, config: CardConfig, params: Params) => CardRequest

interface Source {
  configs(): readonly CardConfig[]
  globalParams(): Params
  /** Makes the request in place of the usual one. */
  paramTransformFn(): ParamTransform | undefined
  /** The configuration with changed parameters goes out to the host. */
  change(configs: CardConfig[]): void
}

const isResponse = (data: unknown): data is { data?: unknown } =>
  typeof data === 'object' && data !== null && 'data' in data

/** The data of each card, with its own loading state and error. */
export function useCardData(source: Source) {
  const cardData = reactive<Record<string, { data?: unknown }>>({})
  const loadingStates = reactive<Record<string, boolean>>({})
  const errorStates = reactive<Record<string, string | null>>({})
  // The number of the newest request for each type; not reactive, as nothing renders it.
  const asked: Record<string, number> = {}

  const find = (type: string) => source.configs().find(config => config.type === type)

  async function fetchCardData(type: string, params: Params) {
    const config = find(type)
    if (!config) throw new Error(`未找到卡片配置: ${type}`)
    const request = source.paramTransformFn()?.(type, config, params) ?? {
      cardId: type,
      body: params,
      queryParams: {},
    }
    const { error, data } = await fetchDetailCardData(request)
    // An empty message stays empty here, and `load` then puts "加载失败" in its place.
    if (error) throw new Error(error.msg || '', { cause: error })
    // The proxy may pass on the other module's whole response.
    return isResponse(data) ? data : { data }
  }

  async function load(type: string, params: Params) {
    // If a second request starts while number 1 is pending, the counter moves to 2 and the first
    // one's answer, error and loading flag are all ignored.
    const number = (asked[type] = (asked[type] ?? 0) + 1)
    const isLatest = () => asked[type] === number
    loadingStates[type] = true
    // Only the error is reset; earlier data stays until a new answer replaces it, also when the
    // reload fails.
    errorStates[type] = null
    try {
      const answer = await fetchCardData(type, params)
      if (isLatest()) cardData[type] = answer
    } catch (error) {
      if (!isLatest()) return
      reportError('card data', error, type)
      errorStates[type] = (error as Error).message || '加载失败'
    } finally {
      // Runs even after the early return above, so it needs its own check, or an outdated request
      // would end the loading state of the newer one.
      if (isLatest()) loadingStates[type] = false
    }
  }

  async function loadCardData(type: string) {
    const config = find(type)
    if (config) await load(type, { ...source.globalParams(), ...config.params })
  }

  /** Lays parameters over those of a card. */
  async function updateCardParams(type: string, params: Params, reload = true) {
    const config = find(type)
    if (!config) return logNote('no card of this type', type)
    const merged = { ...config.params, ...params }
    // The card is found by identity, so `configs()` has to return the same objects on both calls.
    source.change(source.configs().map(one => (one === config ? { ...one, params: merged } : one)))
    // Sends the merged parameters directly, so the request body does not depend on when the host
    // applies the change.
    if (reload) await load(type, { ...source.globalParams(), ...merged })
  }

  return { cardData, loadingStates, errorStates, fetchCardData, loadCardData, updateCardParams }
}
