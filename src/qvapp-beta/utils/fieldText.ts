import { isEmpty } from '@/utils/looseFields'
import { structsText } from './fieldEdit'
import { isChoice, storedStructs, type PankeField } from './pankeField'

export const shownValue = (field: Pick<PankeField, 'value'> & { valueShowStr?: string }) =>
  String(field.valueShowStr || (field.value ?? ''))

/**
 * Rebuilds the display text of a choice field from its structures. Without them its plain value shows; an answer that
 * came as structures alone gets one.
 */
export const withDisplay = (field: PankeField): PankeField => ({
  ...field,
  value: isEmpty(field.value)
    ? storedStructs(field)
        .map(({ value }) => value)
        .join(',')
    : field.value,
  valueShowStr: isChoice(field) && field.valueStructs?.length ? structsText(storedStructs(field)) : '',
})

/** The groups with a saved answer, which the next load may bring late or not at all. */
export const withSaved = <Group extends { fieldList: PankeField[] }>(
  groups: readonly Group[],
  fieldId: string,
  change: Partial<PankeField>,
): Group[] =>
  groups.map(group => ({
    ...group,
    fieldList: group.fieldList.map(field => (field.fieldId === fieldId ? { ...field, ...change } : field)),
  }))
