/** How the review form sorts, checks and encodes its fields; `isCentre` is the customer-centre variant. */
import { splitList } from '@/utils/looseFields'
import type { CheckTable } from '../api/table'
import {
  encodePankeValue,
  isFilled,
  isOtherId,
  isTree,
  withAnswer,
  type PankeField,
} from '../utils/pankeField'

export interface FieldGroup {
  id: string
  title: string
  list: PankeField[]
}

function untouchedAnswer({ value, valueId, valueStructs, ...field }: PankeField): PankeField['untouched'] {
  const structs = valueStructs ?? []
  if (!isTree(field) || !value || (structs.length && !valueId)) return
  // Sending the form confirms what the AI proposed.
  return { value, valueId, valueStructs: structs.map(({ aiRecall: _aiRecall, ...struct }) => struct) }
}

export function groupFields(table: CheckTable, isCentre = false): FieldGroup[] {
  const proposed = (table.checkList ?? []).map(field =>
    isCentre ? { ...field, aiRecall: Boolean(field.valueStructs?.some(({ aiRecall }) => aiRecall)) } : field,
  )
  const hasAnswer = (field: PankeField) => isFilled(field) && !(isCentre && isTree(field))
  const blank = [...(table.emptyList ?? [])].sort(
    (a, b) => Number(b.required === 1) - Number(a.required === 1),
  )
  return [
    { id: 'checkId', title: '待复核字段', list: proposed.filter(hasAnswer) },
    { id: 'emptyId', title: '空白字段', list: [...proposed.filter(field => !hasAnswer(field)), ...blank] },
    { id: 'completeId', title: '已完善字段', list: table.completeList ?? [] },
  ].map((group, fieldsIndex) => ({
    ...group,
    list: group.list.map((field, fieldsIdx) =>
      withAnswer({ ...field, fieldsIndex, fieldsIdx, untouched: untouchedAnswer(field) }),
    ),
  }))
}

/** The first reason why the form cannot be sent, with the element id of the field's row. */
export function formProblem(groups: readonly FieldGroup[], shownIds: readonly string[]) {
  const rows = groups.flatMap(({ id, list }) =>
    list
      .filter(({ fieldId }) => shownIds.includes(fieldId))
      .map((field, index) => ({ field, rowId: `${id}-item-${index}` })),
  )
  const withoutOther = rows.find(
    ({ field }) =>
      field.supportOther &&
      splitList(field.valueId).some(isOtherId) &&
      (field.value ?? '').split(',').some(part => !part.trim()),
  )
  if (withoutOther) return { rowId: withoutOther.rowId, text: '其他选项内容不能为空' }
  const missing = rows.find(({ field }) => field.required === 1 && !String(field.value ?? '').trim())
  return missing && { rowId: missing.rowId, text: `${missing.field.title}不能为空` }
}

export function encodeField({ untouched, ...field }: PankeField, isCentre = false): PankeField {
  if (isCentre && isTree(field))
    return { ...field, valueStructs: [{ valueId: '', value: field.value ?? '', isOther: 0 }] }
  // The tree may not know an older answer, so only an edited one is made from it.
  return { ...encodePankeValue(field), ...untouched }
}
