import { sameId } from '@/utils/ids'
import { splitList } from '@/utils/looseFields'
import { buildLeafOptions } from '@/utils/portraitFields'
import { structsText } from './fieldEdit'
import { getSelectors, isChoice, type PankeField } from './pankeField'

export const shownValue = (field: Pick<PankeField, 'value'> & { valueShowStr?: string }) =>
  String(field.valueShowStr || (field.value ?? ''))

/** Rebuilds the display text and ids of a choice field from its structures. */
export function withDisplay(field: PankeField): PankeField {
  const structs = isChoice(field) ? (field.valueStructs ?? []) : []
  const ids = structs.map(({ isOther, valueId }) => (isOther ? 'other' : valueId)).join(',')
  return { ...field, valueShowStr: structsText(structs), valueId: isChoice(field) ? ids : field.valueId }
}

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

/** The leaves that a tree field holds: by id, else by label or last path segment. */
export function chosenLeaves(field: PankeField) {
  const leaves = buildLeafOptions(getSelectors(field))
  const last = (path: string) => path.split('/').at(-1)
  const parts = (text: unknown) => splitList(String(text ?? '').replaceAll('|', ','))
  const byId = parts(field.valueId).flatMap(
    id => leaves.find(leaf => sameId(leaf.id, id) || sameId(leaf.id, last(id))) ?? [],
  )
  if (byId.length) return byId
  const texts = field.bizValueType === 9 ? parts(field.value) : [field.value ?? '']
  return texts.flatMap(
    text => leaves.find(leaf => leaf.label === text) ?? leaves.find(leaf => leaf.value === last(text)) ?? [],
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
  valueId: chosenLeaves(field)
    .map(({ id }) => id)
    .join(','),
  valueStructs: [],
})
