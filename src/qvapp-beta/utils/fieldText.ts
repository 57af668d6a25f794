import { sameId } from '@/utils/ids'
import { isEmpty, textOf } from '@/utils/looseFields'
import { buildLeafOptions } from '@/utils/portraitFields'
import { structsText } from './fieldEdit'
import { getSelectors, isChoice, storedStructs, type PankeField } from './pankeField'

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

/** The leaves that a tree field holds: by id, else by label or last path segment. Texts are joined in several ways. */
export function chosenLeaves(field: PankeField) {
  const leaves = buildLeafOptions(getSelectors(field))
  const last = (path: unknown) => textOf(path).split('/').at(-1)
  const structs = storedStructs(field)
  const byId = structs.flatMap(
    ({ valueId: id }) => leaves.find(leaf => sameId(leaf.id, id) || sameId(leaf.id, last(id))) ?? [],
  )
  if (byId.length) return byId
  const named = (text: string) =>
    leaves.find(({ label }) => label === text) ?? leaves.find(({ value }) => value === last(text))
  return structs.flatMap(
    ({ value }) =>
      named(value) ??
      textOf(value)
        .split(/[，、]/)
        .flatMap(part => named(part.trim()) ?? []),
  )
}

/** A tree field as a flat choice among its leaves, for popups without a tree picker. */
export const asFlatChoice = (field: PankeField): PankeField => ({
  ...field,
  bizValueType: field.bizValueType === 8 ? 1 : 2,
  options: buildLeafOptions(getSelectors(field)).map(({ id, label, status }) => ({
    valueId: String(id),
    value: label,
    status,
  })),
  value: '',
  valueId: '',
  valueStructs: chosenLeaves(field).map(({ id, label }) => ({
    valueId: String(id),
    value: label,
    isOther: 0,
  })),
})
