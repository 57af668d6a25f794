import { type CustomFieldGroup, fieldsOf } from './fields'

/** What the user has entered, as a text to compare for unsaved changes. */
export const formValuesText = (groups: readonly CustomFieldGroup[]) =>
  JSON.stringify(
    fieldsOf(groups).map(({ fieldValue, cardNo, followImgs }) => [
      fieldValue || '',
      cardNo || '',
      followImgs ?? [],
    ]),
  )
