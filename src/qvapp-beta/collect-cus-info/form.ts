/** How the review form sorts, checks and encodes its fields; `isCentre` is the customer-centre variant. */
import { isTyped, type ValueStruct } from '@/utils/answers'
import { isBlank } from '@/utils/looseFields'
import type { CheckTable } from '../api/table'
import {
  encodePankeValue,
  isChoice,
  isFilled,
  isTree,
  storedStructs,
  withAnswer,
  type PankeField,
} from '../utils/pankeField'

/**
 * The id is also the start of the row ids on the page, such as "emptyId-item-0", so renaming it
 * breaks scrolling.
 */
export interface FieldGroup {
  id: string
  title: string
  list: PankeField[]
}

/**
 * Builds the three groups from copies and gives each field its group and row position. The same
 * table yields the same order each time, which the form relies on when it pairs edited fields with
 * loaded ones.
 */
export function groupFields(table: CheckTable, isCentre = false): FieldGroup[] {
  // The centre variant derives the field's AI mark from its structures: one recalled structure is
  // enough, and a field without structures gets false.
  const proposed = (table.checkList ?? []).map(field =>
    isCentre ? { ...field, aiRecall: Boolean(field.valueStructs?.some(({ aiRecall }) => aiRecall)) } : field,
  )
  // In the centre variant a tree field goes to the blank group even when it has a value.
  const hasAnswer = (field: PankeField) => isFilled(field) && !(isCentre && isTree(field))
  // Sorts a copy, since sort works in place. The sort is stable, so fields of equal rank keep the
  // service's order.
  const blank = [...(table.emptyList ?? [])].sort(
    (a, b) => Number(b.required === 1) - Number(a.required === 1),
  )
  return [
    { id: 'checkId', title: '待复核字段', list: proposed.filter(hasAnswer) },
    { id: 'emptyId', title: '空白字段', list: [...proposed.filter(field => !hasAnswer(field)), ...blank] },
    { id: 'completeId', title: '已完善字段', list: table.completeList ?? [] },
  ].map((group, fieldsIndex) => ({
    ...group,
    list: group.list.map((field, fieldsIdx) => withAnswer({ ...field, fieldsIndex, fieldsIdx })),
  }))
}

/** The first reason why the form cannot be sent, with the element id of the field's row. */
export function formProblem(groups: readonly FieldGroup[], shownIds: readonly string[]) {
  // Rows are numbered after hidden fields are dropped but before uneditable ones are, because the
  // latter still take up a row. If row 0 can't be edited, the next field remains row 1.
  const rows = groups
    .flatMap(({ id, list }) =>
      list
        .filter(({ fieldId }) => shownIds.includes(fieldId))
        .map((field, index) => ({ field, rowId: `${id}-item-${index}` })),
    )
    // Nobody could fill the others. Links have no input.
    .filter(({ field }) => field.manualModify && field.bizValueType !== 6)
  const isBlankOther = (struct: ValueStruct) => isTyped(struct) && isBlank(struct.value)
  // A chosen "other" without text is looked for first, in optional fields too, so it wins over a
  // required field higher up.
  const withoutOther = rows.find(
    ({ field }) => field.supportOther && isChoice(field) && storedStructs(field).some(isBlankOther),
  )
  if (withoutOther) return { rowId: withoutOther.rowId, text: '其他选项内容不能为空' }
  const missing = rows.find(({ field }) => field.required === 1 && isBlank(field.value))
  return missing && { rowId: missing.rowId, text: `${missing.field.title}不能为空` }
}

/**
 * For a centre tree the structures are replaced by a single one that holds the encoded value as
 * text without an id.
 */
export function encodeField(field: PankeField, isCentre = false): PankeField {
  const sent = encodePankeValue(field)
  if (!isCentre || !isTree(field)) return sent
  return { ...sent, valueStructs: [{ valueId: '', value: sent.value ?? '', isOther: 0 }] }
}
