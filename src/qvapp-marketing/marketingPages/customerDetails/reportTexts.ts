/*
 * Turns a customer's records into what a page can show: totals over the follow-up groups, and
 * titled groups of name and value rows. Rows without a value and groups without rows drop out, so
 * a caller can draw the result as it is.
 */
import { listOf } from '@/qv-base/http/dataOf'
import type { FollowGroup, ProfileField, ReportFields } from '../../util/records'

/** Visits count as follow-ups too. */
export function followTotals(groups: FollowGroup[]) {
  // A count that is missing or not a number adds 0 instead of turning the total into NaN.
  const sum = (key: 'followCount' | 'visitCount') =>
    groups.reduce((total, group) => total + (Number(group[key]) || 0), 0)
  return { follows: sum('followCount') + sum('visitCount'), visits: sum('visitCount') }
}

const hiddenCodes = ['phone', 'tag']
const hiddenColumns = ['name', 'phone', 'tag', 'channel', 'knowWay']

function fieldRow({ fieldName, tagName, fieldValue, fieldCode, fieldFormat, colName }: ProfileField) {
  let value = [fieldValue ?? ''].flat().join('、')
  // Keeps the part after the first `$$`: `3$$friend` becomes `friend`.
  if (fieldCode === 'knowWay' && value.includes('$$')) value = value.split('$$')[1]
  if (!value || hiddenCodes.includes(fieldCode ?? '') || hiddenColumns.includes(colName ?? '')) return []
  return { name: fieldName || tagName || '', value, isLong: Number(fieldFormat) === 2 }
}

export function profileGroups({
  repBaseFields,
  repIntentFields,
  repBusinessFields,
  parentTags,
}: ReportFields) {
  // Unlike a field, a tag group whose tags are missing keeps its row, with an empty value.
  const tagRows = listOf(parentTags).map(group => ({
    name: group.fieldName || group.tagName || '',
    value: listOf(group.childrenTags)
      .map(tag => tag.tagName)
      .join('、'),
    isLong: false,
  }))
  const fieldRows = (fields?: ProfileField[] | null) => listOf(fields).flatMap(fieldRow)
  return [
    { title: '基础信息', rows: fieldRows(repBaseFields) },
    { title: '客户意向', rows: fieldRows(repIntentFields) },
    { title: '客户属性', rows: fieldRows(repBusinessFields) },
    { title: '标签', rows: tagRows },
  ].filter(({ rows }) => rows.length)
}
