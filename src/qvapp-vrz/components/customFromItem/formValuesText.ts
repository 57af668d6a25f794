import type { CustomFieldGroup } from './fields'

/** What the user has entered, as a text to compare for unsaved changes. */
export const formValuesText = (groups: readonly CustomFieldGroup[]) =>
  JSON.stringify(
    groups
      .flatMap(group => group.data ?? [])
      .map(({ fieldValue, cardNo, followImgs }) => [fieldValue || '', cardNo || '', followImgs ?? []]),
  )
