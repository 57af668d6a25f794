import { type HttpAnswer, isOk } from '@/qv-base/http/http'
import { vrzRequest, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'

const statServiceBase = `${vrzServicePrefixes.dorisData}/app/ground/v1`

export type StatRequest = (body: object) => Promise<HttpAnswer<any>>

/** One POST for each name, at the name written in dashes. The requests resolve on failure too. */
export const statEndpoints = <Name extends string>(service: string, names: readonly Name[]) =>
  Object.fromEntries(
    names.map(name => {
      const path = name.replace(/[A-Z]/g, letter => `-${letter.toLowerCase()}`)
      return [
        name,
        (body: object) => vrzRequest(`${statServiceBase}/${service}/${path}`, 'POST', body, false),
      ]
    }),
  ) as Record<Name, StatRequest>

const named = <Metric extends string, Kind extends string>(metrics: Metric[], kinds: Kind[]) =>
  metrics.flatMap(metric => kinds.map(kind => `${metric}${kind}` as const))

const trades = ['pre', 'sub', 'sign'] as const

export const saleManagerStatApi = statEndpoints('sale-manager', [
  ...named(
    ['clue', 'report', 'addCustom', 'visit', ...trades, 'return'],
    ['Statistics', 'CycleStatistics', 'List'],
  ),
  ...named(['clue', 'addCustom', 'visit', ...trades, 'return'], ['TeamRankDetail', 'SaleRankDetail']),
  ...named(['report', 'addCustom', 'visit', ...trades], ['RankDetail']),
  ...named(['report', 'addCustom', 'visit', ...trades, 'return'], ['DimensionalAnalysis']),
  ...named(['visit', ...trades], ['SourceStatistics']),
  ...named([...trades, 'return'], ['CustomerList']),
  ...named(['sub', 'sign', 'return'], ['HouseBuildStatistics', 'HouseBuildUnitStatistics', 'HouseUnitList']),
])

export const fetchStatEstateList = () =>
  vrzRequest(`${statServiceBase}/sale-manager/estate-list`, 'POST', {}, false)

/** The payload, or an empty record when there is none. A failure code throws, so it never reads as "no data". */
export function unwrapStatAnswer(answer: HttpAnswer<any>): any {
  if (!isOk(answer.code)) throw answer
  return answer.data ?? {}
}
