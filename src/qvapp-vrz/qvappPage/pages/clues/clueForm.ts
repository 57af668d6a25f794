/** A clue's form: from the service's groups to the dynamic form, and back to the saved values. */
import {
  type CustomField,
  type CustomFieldGroup,
  fieldFormat,
  fieldsOf,
} from '@/qvapp-vrz/components/customFromItem/fields'

/**
 * Groups and their field lists may be null or absent, which is why the functions here fall back to
 * empty lists before walking them.
 */
interface ClueFieldGroup {
  label?: number | string
  name?: string
  fields?: CustomField[] | null
}
type ClueGroups = readonly ClueFieldGroup[] | null | undefined

const groupNames: Record<string, string | undefined> = {
  11: '基础信息',
  21: '意向信息',
  25: '客户属性',
  30: '备注',
  40: '跟进',
}

/** The long texts, which always come last. */
export const clueTailFields = [
  { key: 'remark', name: '备注', maxLength: 200, placeholder: '添加更多备注信息' },
  { key: 'followContent', name: '跟进', maxLength: 2000, placeholder: '添加更多跟进内容' },
]

/**
 * Gives the position in clueTailFields, or -1 for an ordinary field. Case is ignored, so a colName
 * of "followcontent" still gives 1, and a field without a colName gives -1.
 */
const tailPlaceOf = ({ colName }: CustomField) =>
  clueTailFields.findIndex(tail => tail.key.toLowerCase() === colName?.toLowerCase())
const allFields = (groups: ClueGroups) => (groups ?? []).flatMap(group => group?.fields ?? []).filter(Boolean)

/**
 * The service marks a required field with 1 or true, and both become true here. The name stays
 * editable and the phone stays locked whatever the service says; another field is locked only by
 * an explicit false, so a missing enableEdit leaves it editable.
 */
const withRights = (field: CustomField): CustomField => ({
  ...field,
  required: field.required === 1 || field.required === true,
  enableEdit: field.colName === 'name' || (field.colName !== 'phone' && field.enableEdit !== false),
})

export function clueFormToGroups(fieldGroups: ClueGroups): CustomFieldGroup[] {
  // A group's own name wins over the one looked up by its label. Tail fields are taken out here
  // because they get groups of their own below.
  const groups = (fieldGroups ?? []).filter(Boolean).map(({ label, name, fields }) => ({
    id: label,
    name: name || (groupNames[label ?? ''] ?? ''),
    data: (fields ?? []).filter(field => field && tailPlaceOf(field) < 0).map(withRights),
  }))
  // Each tail field is looked up across all groups, so it may arrive in any of them. One that the
  // service did not send adds no group.
  const tails = clueTailFields.flatMap(({ key, name, ...limits }, place) => {
    const field = allFields(fieldGroups).find(one => tailPlaceOf(one) === place)
    // Spread after the field itself, so this layout, length limit and placeholder replace whatever
    // the service sent under the same names.
    const layout = { fieldFormat: fieldFormat.multi, blockLayout: true, ...limits }
    return field ? { id: key, name, smallTitle: true, data: [{ ...withRights(field), ...layout }] } : []
  })
  // A group that held nothing but tail fields is empty by now and is dropped.
  return [...groups.filter(group => group.data.length), ...tails]
}

/** The fields of the read-only list, every tail field included. */
export const clueInfoFields = (fieldGroups: ClueGroups) =>
  allFields(fieldGroups)
    .filter(field => field.colName !== 'knowWay')
    .sort((a, b) => tailPlaceOf(a) - tailPlaceOf(b))

/**
 * Turns what the form holds into the value to save: a string for lists and missing values,
 * otherwise the value as entered.
 */
function savedValue({ colName, fieldValue, fieldValues, selectCodeArr }: CustomField) {
  // Edited phone rows replace the field's own value. Rows without a number vanish, as flatMap
  // flattens their empty list, so numbers A, none and B are saved as "A,B".
  if (colName === 'phone' && selectCodeArr?.length)
    return selectCodeArr.flatMap(row => row.phone || []).join(',')
  // The form holds the option's text while the service expects its key. A key of 0 is valid and is
  // saved as "0"; text that matches no option falls through and is saved as it is.
  if (['gender', 'intentLevel', 'cardType'].includes(colName ?? '') && fieldValue) {
    const key = fieldValues?.find(option => option?.fieldValue === fieldValue)?.fieldKey
    if ((key ?? '') !== '') return String(key)
  }
  return Array.isArray(fieldValue) ? fieldValue.join(',') : (fieldValue ?? '')
}

export const groupsToDynamicFields = (groups: readonly CustomFieldGroup[]) =>
  fieldsOf(groups).map(field => {
    const { fieldId, fieldName, colName, cusFieldType, fieldValues, cardNo } = field
    return { fieldId, fieldName, fieldValue: savedValue(field), colName, cusFieldType, fieldValues, cardNo }
  })

/** The message for the first field that is still uploading, or required, editable and empty. */
export function missingClueValue(groups: readonly CustomFieldGroup[]): string | undefined {
  // Fields are checked in form order and the first problem wins. An unfinished upload blocks even
  // an optional or locked field, because it is tested before those are skipped.
  for (const { required, enableEdit, fieldValue, fieldName, uploading } of fieldsOf(groups)) {
    if (uploading) return '图片上传中，请稍候'
    if (!required || !enableEdit) continue
    // Only null, undefined and the empty string count as empty, so a value of 0 passes.
    if ((fieldValue ?? '') === '') return `请填入${fieldName ?? ''}`
    if (Array.isArray(fieldValue) && !fieldValue.length) return `请选择${fieldName ?? ''}`
  }
}
