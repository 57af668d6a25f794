import type { TempCondition } from '@/api/customerApi'
import type { ConditionField } from '@/api/customerGroupApi'
import { shorten } from '@/utils/cutText'
import { localTimeRange } from '@/utils/dynamicTime'
import { sameId } from '@/utils/ids'
import { normalizeTempConditions, type TempGroupCondition } from '@/utils/temp-condition'
import { conditionOptionLabel, dateConditionLabel } from '../edit/conditionText'
import { textFilterText } from '../edit/text-filter'
import { timeTypeList } from '../utils/options'
import type { CardOrderEntry, GraphResponse, PortraitGraph, PortraitGraphData } from './api'

export const other = 'other'

const mapConditions = (
  filter: TempCondition | undefined,
  change: (one: TempGroupCondition) => TempGroupCondition,
): TempCondition => ({
  ...filter,
  conditions: (Array.isArray(filter?.conditions) ? filter.conditions : []).map(change),
})

/** The filter editors add the value "other" to conditions that accept a free text. */
export const withoutOther = (filter?: TempCondition) =>
  mapConditions(filter, one =>
    Array.isArray(one.values) ? { ...one, values: one.values.filter(value => value !== other) } : one,
  )
export const withFieldNames = (filter?: TempCondition) =>
  mapConditions(filter, one => ({ field: one.filed ?? '', ...one }))

export function normalizeGraphData(answer: GraphResponse): PortraitGraphData {
  const entries = [
    ...(answer.contentBodyList ?? []),
    ...(answer.otherContentBody ? [answer.otherContentBody] : []),
  ].map(entry => ({
    ...entry,
    name: entry.value === other ? '其他' : String(entry.value ?? ''),
    value: entry.count ?? 0,
  }))
  return {
    ...answer,
    chartType: [3, 4].includes(Number(answer.fieldFormat)) ? 3 : 2,
    contentBodyList: entries.sort((a, b) => Number(a.code === other) - Number(b.code === other)),
  }
}

/** The names of a card's chosen values, in the format of a condition's `descVal`. */
export const chosenText = (
  { contentBodyList }: Pick<PortraitGraphData, 'contentBodyList'>,
  codes: readonly string[],
  otherContent: string,
) =>
  contentBodyList
    .filter(({ code }) => codes.includes(code))
    .map(({ code, name }) => (code === other && otherContent ? `${name}-${otherContent}` : name))
    .join('|')

/** Cards that the order doesn't name follow in the server's order. */
export function offeredGraphs(graphs: PortraitGraph[], order: CardOrderEntry[], sharedFieldCode?: string) {
  if (sharedFieldCode) return graphs.filter(({ fieldCode }) => fieldCode === sharedFieldCode)
  const places = new Map(order.map(({ id }, place) => [String(id), place]))
  const placeOf = ({ id }: PortraitGraph) => places.get(String(id)) ?? order.length
  return graphs
    .filter(graph => order[placeOf(graph)]?.hasShow ?? true)
    .sort((a, b) => placeOf(a) - placeOf(b))
}

/** The order with one card hidden. Cards that the stored order doesn't name yet are added to it. */
export function orderWithout(removed: PortraitGraph, order: CardOrderEntry[], shown: PortraitGraph[]) {
  const unnamed = shown
    .filter(({ id }) => !order.some(one => sameId(one.id, id)))
    .map(({ id, fieldName }) => ({ id, fieldName, hasShow: true }))
  return [...order, ...unnamed].map(one => (sameId(one.id, removed.id) ? { ...one, hasShow: false } : one))
}

export function generateFilterList(
  groupName: string,
  conditions: unknown,
  fields: ConditionField[],
): string[] {
  const valueText = (condition: TempGroupCondition) => {
    const { fieldCode = '', values = [], fieldFormat } = condition
    if (fieldFormat === 3) return textFilterText(condition.operator, values) || values.join('、')
    if (fieldFormat === 4) return values.join('、')
    if (fieldFormat === 6) return values.join('~')
    if (fieldFormat === 5) return dateConditionLabel(fieldCode, condition, values, fields)
    return conditionOptionLabel(fieldCode, values, fields, condition.otherContent)
  }
  return [
    `客户范围：${groupName}`,
    ...normalizeTempConditions(conditions).map(one => `${one.fieldName}：${valueText(one)}`),
  ]
}

export function getQuantumTimeCondition(conditions: TempGroupCondition[]) {
  const codeOf = (one: TempGroupCondition) => one.fieldCode || one.filedCode
  const times = conditions.filter(one => timeTypeList.some(({ id }) => id === codeOf(one)))
  if (!times.length) return { valid: false, reason: 'missing' } as const
  if (new Set(times.map(codeOf)).size > 1) return { valid: false, reason: 'multiple' } as const
  const last = times[times.length - 1]
  const { timeType, variable } = last.dynamicsTime ?? {}
  const values = localTimeRange(timeType, Number(variable)) ?? [last.values ?? []].flat().slice(0, 2)
  if (values.length < 2 || values.some(value => !String(value ?? '').trim()))
    return { valid: false, reason: 'invalid' } as const
  return { valid: true, fieldCode: codeOf(last)!, values } as const
}

export const valueWord = ({ name, value }: { name: string; value: number }) =>
  shorten(name, 13, 12) + (value > 1 ? ` ${value}` : '')
