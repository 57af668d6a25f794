/*
 * Builds the filter conditions of the review list and puts choices into words. A drill-down passes
 * through two steps: sourceFormOf merges payload and query into one form, and drillConditions
 * turns that form into conditions. In a condition, values holds what is filtered by and defVal
 * what was picked, which differ for dates: picked days become full times.
 */
import { formatDate } from '@/utils/date'
import type { FilterField } from '../api/table'

/** Sent by the filter page after a save, and with `clear` after a reset. */
export const UpdatePankeList = 'QV_APP_BETA_UPDATE_CUSTOMER_LIST'
declare module '@/platform/events' {
  interface Events {
    [UpdatePankeList]: { clear: boolean } | undefined
  }
}

/**
 * One shared object. The drill-down spreads it into a new one before setting other values, so it
 * must not be changed in place.
 */
export const incompleteCondition: FilterField = {
  sort: null,
  fieldFormat: 2,
  fieldCode: 'complete_status',
  fieldName: '盘客表状态',
  values: ['0'],
}

export interface ReviewSourceForm {
  startTime: string
  endTime: string
  pankeAllUserIds: string[]
  pankeStatus: unknown[]
}

/** What the data board's drill-down handed over; its stored payload wins over the query. */
export function sourceFormOf(
  text: (key: string) => string,
  payload?: Partial<ReviewSourceForm> | null,
): ReviewSourceForm {
  // A given array wins even when it is empty. Otherwise the query text is split, and blank parts
  // are dropped: "3、、5" gives 3 and 5.
  const list = <T>(given: T[] | undefined, key: string) =>
    Array.isArray(given) ? given : text(key).split('、').filter(Boolean)
  return {
    startTime: payload?.startTime || text('startTime'),
    endTime: payload?.endTime || text('endTime'),
    pankeAllUserIds: list(payload?.pankeAllUserIds, 'pankeAllUserIdsStr'),
    pankeStatus: list(payload?.pankeStatus, 'pankeHasStatusStr'),
  }
}

export function drillConditions({
  startTime,
  endTime,
  pankeAllUserIds: ids,
  pankeStatus,
}: ReviewSourceForm): FilterField[] {
  // Without a start time the chosen people and states are dropped as well.
  if (!startTime) return []
  // With no end, the start serves as both ends.
  const range = (format: string) => [startTime, endTime || startTime].map(time => formatDate(time, format))
  const choice = (field: FilterField, values: string[]) => ({
    ...field,
    values,
    defVal: values,
    descVal: '',
    otherContent: '',
    checkedOther: false,
  })
  return [
    {
      sort: null,
      fieldFormat: 5,
      fieldCode: 'base_time',
      fieldName: '日期',
      values: range('YYYY-MM-DD HH:mm:ss'),
      defVal: range('YYYY-MM-DD'),
    },
    ...(ids.length
      ? [choice({ sort: null, fieldFormat: 2, fieldCode: 'user_id', fieldName: '销售顾问' }, ids)]
      : []),
    // Choosing both states restricts nothing.
    ...(pankeStatus.length === 1 ? [choice(incompleteCondition, pankeStatus.map(String))] : []),
  ]
}

/**
 * A choice named 自住 plus an other with the content 学区 reads "自住|其他-学区".
 */
export const choiceText = (options: readonly { name: string; value: unknown }[], otherContent = '') =>
  options.map(({ name, value }) => (value === 'other' ? `其他-${otherContent}` : name)).join('|')

/**
 * Fields with nothing picked are left out. Picked days widen to whole days, and a single day
 * serves as both ends: 2025-03-02 alone runs from 00:00:00 to 23:59:59 of that day.
 */
export const savedConditions = (fields: readonly FilterField[]) =>
  fields
    .filter(({ defVal }) => defVal?.length)
    .map(field => ({
      ...field,
      values:
        field.fieldFormat === 5
          ? [`${field.defVal![0]} 00:00:00`, `${field.defVal!.at(-1)} 23:59:59`]
          : field.defVal,
    }))
