import { type CustomFieldGroup, fieldsOf } from './fields'

/** What the user has entered, as a text to compare for unsaved changes. */
export const formValuesText = (groups: readonly CustomFieldGroup[]) =>
  JSON.stringify(
    // A choice may share its name with another one, and its id is stored in place of the field's.
    fieldsOf(groups).map(({ fieldId, fieldValue, cardNo, followImgs }) => [
      fieldId,
      fieldValue || '',
      cardNo || '',
      followImgs ?? [],
    ]),
  )
