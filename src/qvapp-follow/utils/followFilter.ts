/** Conversions between the list's filter, its page query and the filter page's conditions. */
import { queryText } from '@/platform/pages/query'
import { localTimeRange } from '@/utils/dynamicTime'
import { followMethodNames } from '@/utils/followMethods'
import { namesakeNotes } from '@/utils/namesakes'
import {
  followMethodOptions,
  followTypeOptions,
  type FollowFilterCondition,
  type FollowFilterPayload,
} from './followShared'

/**
 * 0 counts as set, because it is a real code: follow method 0 is 电话.
 */
const isSet = (value: unknown) => value !== undefined && value !== null && value !== ''

/** Drops every empty field; a single value of a list field becomes a list of one. */
export function tidyFilter(filter: FollowFilterPayload): FollowFilterPayload {
  // Wrapping and flattening treats a single value and a list alike. A missing field becomes
  // [undefined], which isSet then empties, and empty lists are left out.
  const lists = (['followType', 'followMethod', 'userIds'] as const)
    .map(key => [key, [filter[key]].flat().filter(isSet)] as const)
    .filter(([, list]) => list.length)
  const singles = (['followFrequency', 'startTime', 'endTime'] as const)
    .map(key => [key, filter[key]] as const)
    .filter(([, value]) => isSet(value))
  return Object.fromEntries([...lists, ...singles])
}

export const isFilterActive = (filter: FollowFilterPayload) => Object.keys(tidyFilter(filter)).length > 0

export function filterOfQuery(query: Parameters<typeof queryText>[0]): FollowFilterPayload {
  // Number('') is 0, which is a valid method. The NaN keeps a missing parameter from filtering by
  // method 0.
  const method = Number(queryText(query, 'followMethod') || NaN)
  return tidyFilter({
    startTime: queryText(query, 'startTime'),
    endTime: queryText(query, 'endTime'),
    followMethod: Number.isNaN(method) ? [] : [method],
    userIds: queryText(query, 'userIds')
      .split(',')
      .map(id => id.trim()),
  })
}

const fieldNames = {
  followDate: '跟进日期',
  followType: '跟进类型',
  userIds: '跟进人',
  followMethod: '跟进方式',
}
/**
 * The defaults come first, so whatever a caller passes in rest replaces them.
 */
const condition = (
  fieldCode: keyof typeof fieldNames,
  rest: Partial<FollowFilterCondition> = {},
): FollowFilterCondition => ({
  fieldName: fieldNames[fieldCode],
  fieldCode,
  fieldFormat: fieldCode === 'followDate' ? 5 : 2,
  defVal: [],
  descVal: '',
  values: [],
  ...rest,
})

/** Lets the filter page show a filter that came with the page query. */
export function conditionsOfFilter({ startTime, endTime, userIds, followMethod }: FollowFilterPayload) {
  const conditions: FollowFilterCondition[] = []
  // A date row needs both ends. A filter with a start alone still applies to the list but has no
  // row to show it.
  if (startTime && endTime) {
    const days = [startTime, endTime].map(time => time.split(' ')[0])
    conditions.push(
      condition('followDate', { defVal: days, descVal: days.join(' - '), values: [startTime, endTime] }),
    )
  }
  // An empty list is truthy and would make a row without a choice, so the filter should have been
  // through tidyFilter, as that of filterOfQuery has. No names are known here; editableConditions
  // fills them in from its options.
  if (userIds) conditions.push(condition('userIds', { defVal: userIds, values: userIds }))
  if (followMethod) {
    const descVal = followMethodNames[Number(followMethod[0])]?.name ?? ''
    conditions.push(condition('followMethod', { defVal: followMethod, values: followMethod, descVal }))
  }
  return conditions
}

/** The filter page's four rows, filled from the recent filter. */
export function editableConditions(
  consultants: { id: string | number; name: string; teamName?: string | null }[],
  recent: FollowFilterCondition[],
) {
  const teams = namesakeNotes(
    consultants.map(({ id, name, teamName }) => ({ userId: id, userName: name, teamName })),
  )
  const people = consultants.map(({ id, name }) => ({
    value: String(id),
    name: [name, teams.get(String(id))].filter(Boolean).join(' · '),
  }))
  return [
    condition('followDate'),
    condition('followType', { optionList: followTypeOptions }),
    condition('userIds', { optionList: people }),
    condition('followMethod', { optionList: followMethodOptions }),
  ].map((row): FollowFilterCondition => {
    // A recent filter may hold the people under either code; the row itself keeps userIds.
    const codes = row.fieldCode === 'userIds' ? ['userIds', 'user_id'] : [row.fieldCode]
    const stored = recent.find(({ fieldCode }) => codes.includes(fieldCode))
    if (!stored) return row
    // The stored values are not taken over, so chosenConditions has to work them out again. That
    // is how a preset from 08:00 on May 1 becomes one from 00:00.
    const { otherContent, checkedOther, dynamicsTime } = stored
    // Option values are strings while a preset may carry numbers, so 0 would not match "0" without
    // this.
    const defVal = (stored.defVal ?? []).map(String)
    // The date row has no options. Its ids stay empty, and the length test below keeps its days
    // from being taken for unknown people.
    const ids = (row.optionList ?? []).map(({ value }) => value)
    // Somebody who is no consultant any more is still to be seen, and can be taken out.
    const others = defVal.filter(id => ids.length && !ids.includes(id))
    // concat returns a new array, so the shared option lists of the module do not grow.
    const optionList = row.optionList?.concat(others.map(value => ({ value, name: '其他跟进人' })))
    // A value without a matching option adds no name, since flatMap drops the empty list.
    const names = defVal.flatMap(id => optionList?.find(({ value }) => value === id)?.name ?? [])
    return {
      ...row,
      optionList,
      defVal,
      descVal: stored.descVal || names.join('|'),
      otherContent,
      checkedOther,
      dynamicsTime,
    }
  })
}

/** The rows that hold a choice, with the values to send. */
export const chosenConditions = (rows: FollowFilterCondition[]) =>
  rows
    .filter(({ defVal }) => defVal.length)
    .map(row => ({
      ...row,
      values:
        row.fieldFormat === 5 ? [`${row.defVal[0]} 00:00:00`, `${row.defVal.at(-1)} 23:59:59`] : row.defVal,
    }))

/** The conditions with the days for which their relative times stand today. */
export const datedToday = (conditions: FollowFilterCondition[]) =>
  conditions.map(row => {
    const { timeType, variable } = row.dynamicsTime?.item ?? {}
    const values = localTimeRange(timeType, Number(variable))
    // The days go to defVal for display and the full times to values for the request. Where there
    // is no range, the row is passed on as it is.
    return values ? { ...row, defVal: values.map(time => time.split(' ')[0]), values } : row
  })

/**
 * Reads values and not defVal, so edited rows have to go through chosenConditions first. Codes
 * come out as strings: method 0 becomes "0". Without a date row both times are undefined, and
 * tidyFilter drops them.
 */
export function filterOfConditions(conditions: FollowFilterCondition[]) {
  const valuesOf = (code: string) =>
    conditions.find(({ fieldCode }) => fieldCode === code)?.values.map(String) ?? []
  const [startTime, endTime] = valuesOf('followDate')
  return tidyFilter({
    startTime,
    endTime,
    followType: valuesOf('followType'),
    followMethod: valuesOf('followMethod'),
    userIds: valuesOf('userIds'),
  })
}
