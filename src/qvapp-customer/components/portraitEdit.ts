/** A profile field between the customer's record, its editors and the server. */
import type { CustomerTagField } from '@/api/customerApi'
import type { FieldSnapshot, PortraitChange, PortraitFieldOption } from '@/api/customerPortraitApi'
import type { ChosenLeaf } from '@/components/picker/treeChoice'
import { structsText, treeValue } from '@/qvapp-beta/utils/fieldEdit'
import { isChoice, storedStructs } from '@/qvapp-beta/utils/pankeField'
import type { PankeField, PankeValueStruct } from '@/qvapp-beta/utils/pankeField'
import { isOtherId } from '@/utils/answers'
import { splitList, textOf } from '@/utils/looseFields'

/** A chosen value of a choice field. */
export type ValueStruct = PankeValueStruct

/** 1 and 2 choices, 3 text, 4 percent, 5 time, 6 link, 7 number, 8 and 9 trees. */
export const formatOf = (field: Partial<CustomerTagField>) => Number(field.bizValueType) || 3
export const hasOptions = (format: number) => [1, 2, 8, 9].includes(format)

export const shownValue = (field: Partial<CustomerTagField> | undefined) =>
  textOf(field?.tagValue || field?.valueShowStr || field?.value)

/** The values that a text joins. A value may hold the very mark with which other texts join theirs. */
export const valuesIn = (shown: unknown): string[] => {
  const values = splitList(shown)
  return [...new Set([...values, ...values.flatMap(value => value.split(/\s*[，、]\s*/).filter(Boolean))])]
}

function toOption(raw: Partial<PortraitFieldOption>): PortraitFieldOption {
  const valueId = textOf(isOtherId(raw.id) ? raw.id : (raw.valueId ?? raw.id))
  const parentId = textOf(raw.parentId ?? raw.valueParentId)
  return {
    id: textOf(raw.id ?? valueId),
    name: textOf(raw.name || raw.value),
    value: textOf(raw.value || raw.name),
    parentId,
    status: Number(raw.status ?? 1),
    valueId,
    valueParentId: parentId,
  }
}

/** The field as its editor takes it. */
export function prepareField(field: CustomerTagField, raw: readonly Partial<PortraitFieldOption>[] = []) {
  const bizValueType = formatOf(field)
  const prepared: PankeField = {
    ...field,
    title: textOf(field.title || field.tagName),
    bizValueType,
    value: shownValue(field),
  }
  if (!hasOptions(bizValueType)) return prepared
  const options = raw.map(toOption)
  const valueStructs = storedStructs({ ...prepared, options })
  return {
    ...prepared,
    options,
    ...(!isChoice(prepared) && { selectors: options }),
    valueStructs,
    valueId: valueStructs.map(({ valueId }) => valueId).join(','),
  }
}

/** What is sent, and how the value reads until the record comes back. */
export interface SentChange {
  change: Omit<PortraitChange, 'vorId' | 'fieldId'>
  shown: string
}

export function editedChange(edit: {
  value?: string | number
  valueStructs?: readonly ValueStruct[]
  otherValue?: string
}): SentChange {
  const { valueStructs: structs } = edit
  if (!structs) {
    const fieldValue = textOf(edit.value)
    return { change: { fieldValue }, shown: fieldValue }
  }
  const other = structs.find(struct => struct.isOther)
  return {
    change: {
      valueIds: structs.flatMap(struct => (struct.isOther ? [] : textOf(struct.valueId) || [])),
      ...(other && { otherValue: edit.otherValue || other.value }),
    },
    shown: structsText(structs),
  }
}

/** The leaves go as the ids from the top of the tree down. */
export const treeChange = (field: PankeField, leaves: readonly ChosenLeaf[]) =>
  editedChange(
    treeValue(
      field,
      leaves,
      leaves.map(({ path }) => path),
    ),
  )

/** The ids that stand for the value from now on. */
export const sentIds = ({ valueIds = [], otherValue }: SentChange['change']) =>
  [...valueIds, ...(otherValue ? ['other'] : [])].join(',')

/** The record that tells the field's value now. */
export const currentRecord = (records: readonly FieldSnapshot[], fieldId: unknown) =>
  records.find(record => textOf(record.fieldId) === textOf(fieldId)) ?? records.find(shownValue)
