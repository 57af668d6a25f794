/*
 * Turns the query of a detail page into one description of what to list: kind, title, breadcrumb,
 * period, request keys and starting filter. `readDetailRoute` does the parsing, and its return
 * type is the `DetailRoute` that the list is built from. `funnelParams` later cuts the same
 * request keys down to those a funnel is asked with, and `withCount` prepares the breadcrumb for
 * display.
 */
import { type Query, queryText } from '@/platform/pages'
import { firstPresent, type LooseRecord, textOf } from '@/utils/looseFields'
import { type DetailType, readStatQuery } from '../helpers/detailNavigation'
import { offeredFilter } from '../helpers/statFrame'
import { withoutEmpty } from '../helpers/statValues'
import { funnelMetricCodes } from '../helpers/tabs'
import { listKinds } from './listKinds'

/** Throws when `paths` is not JSON. The first of `types` serves when the route names none of them. */
export function readDetailRoute(query: Query, types: DetailType[]) {
  const { selectDate, queryParams } = readStatQuery(query)
  const carried: unknown = JSON.parse(queryText(query, 'paths') || '[]')
  // JSON that is not an array counts as no breadcrumb, and the kind's title then takes its place.
  const paths = Array.isArray(carried) ? carried.map(textOf) : []
  const title = queryText(query, 'title')
  const type = types.find(one => one === queryText(query, 'detailType')) ?? types[0]
  const kind = listKinds[type]

  // Folds the different spellings of a key into the one name the filter is given.
  const intent = firstPresent(queryParams, 'intentLevels', 'intentLevel', 'intent')
  const visitCount = textOf(firstPresent(queryParams, 'visitNumber', 'visitCount', 'visitTimes'))
  return {
    type,
    kind,
    title: title || paths[0] || kind.title,
    paths: paths.length ? paths : [kind.title],
    tab: queryText(query, 'tab'),
    selectDate,
    queryParams,
    filter: offeredFilter({ ...queryParams, intent, visitCount }, kind.filter),
    isFunnel:
      type === 'REPORT' &&
      queryParams.funnelOnly === '1' &&
      funnelMetricCodes.includes(queryParams.metricCode),
  }
}

export type DetailRoute = ReturnType<typeof readDetailRoute>

const channelScopes: Record<string, string | undefined> = {
  REP_PEOPLE: 'PEOPLE',
  REP_SELF: 'SELF',
  REP_AGENCY: 'AGENCY',
}

/**
 * An explicit `channelScope` wins over one derived from `type`: `REP_SELF` gives `SELF`, and an
 * absent or unlisted type gives `TOTAL`.
 */
export function funnelParams(params: LooseRecord) {
  const { estateId, opId, repChannelId, compId, compPersonnelId, teamId, agentId } = params
  const channelScope = params.channelScope || channelScopes[params.type] || 'TOTAL'
  return withoutEmpty({
    channelScope,
    estateId,
    opId,
    repChannelId,
    compId,
    compPersonnelId,
    teamId,
    agentId,
  })
}

/** The breadcrumb with the count after its last text, unless that holds one already. */
export const withCount = (paths: string[], count: number | undefined) =>
  paths.map((text, at) =>
    at === paths.length - 1 && count !== undefined && !/[(（]\d+[)）]/.test(text)
      ? `${text} (${count})`
      : text,
  )
