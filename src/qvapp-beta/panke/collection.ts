/*
 * Sorts the fields of a table by bizSource, decides which groups a submit sends, and works out
 * what a field shows. The result of sortFields feeds fieldsToSend and hasInput. Its groups hold
 * the same objects as the list passed in, so a value entered in a field is what gets sent.
 */
import { isOtherId, isTyped, readAnswer } from '@/utils/answers'
import { splitList } from '@/utils/looseFields'
import type { TableField } from '../api/table'

export const normalVisit = '正常'
export const reasonTags = ['活动客', '老客户', '拿资料', '竞品踩盘']
/**
 * Used when the table brings no such field. It is copied for each sort, so that a reason entered
 * for one table does not turn up in the next.
 */
const ownReason: TableField = {
  bizId: 'special_reason',
  bizSource: 1,
  bizValueType: 3,
  fieldId: '301241199606366201',
  title: '特殊来访原因',
  required: 1,
  canUpdate: 0,
}

export function sortFields(fields: TableField[]) {
  const from = (source: number) => fields.filter(({ bizSource }) => bizSource === source)
  const visitType = from(1).find(({ bizId }) => bizId === 'visit_type')
  const reason = from(1).find(({ bizId }) => bizId === 'special_reason')
  return {
    visit: from(1).filter(field => field !== visitType && field !== reason),
    portrait: from(2),
    custom: from(3),
    description: from(4),
    visitType,
    reason: reason ?? { ...ownReason },
  }
}
export type SortedFields = ReturnType<typeof sortFields>

/**
 * Without a visit type field the visit is normal, but a field that has no value yet makes it
 * special.
 */
export const isSpecial = ({ visitType }: SortedFields) =>
  Boolean(visitType) && visitType?.value !== normalVisit

/**
 * A special visit leaves out portrait, description and custom; a normal one leaves out the reason.
 */
export function fieldsToSend(sorted: SortedFields): TableField[] {
  const { visit, portrait, description, custom, reason } = sorted
  const visitType = sorted.visitType ? [sorted.visitType] : []
  return isSpecial(sorted)
    ? [...visit, ...visitType, reason]
    : [...visit, ...portrait, ...description, ...custom, ...visitType]
}

/** Whether the user can fill the field. What the visit itself says is only shown. */
export const hasInput = (field: TableField, sorted: SortedFields) =>
  [sorted.visitType, sorted.reason, sorted.description[0]].includes(field) ||
  ([...sorted.portrait, ...sorted.custom].includes(field) &&
    (field.bizValueType === 3 || Boolean(field.options?.length)))

/** With the text that none of the options stands for. */
export function chosenOptions(field: TableField) {
  const options = (field.options ?? []).map(({ name, value }) => ({ id: value, label: name }))
  const kind = { isMultiple: field.bizValueType === 2, takesText: true }
  // Typed text matches no option, so it takes the "other" ids that the field already holds: with
  // the valueId '306-0,other' it gets 'other'. If there are none, its value is an empty string.
  return readAnswer(field, options, kind).map(struct => ({
    name: struct.value,
    value: isTyped(struct) ? splitList(field.valueId).filter(isOtherId).join(',') : struct.valueId,
  }))
}
export const displayValue = (field: TableField) =>
  field.bizValueType === 3
    ? (field.value ?? '')
    : chosenOptions(field)
        .map(({ name }) => name)
        .join(',')
