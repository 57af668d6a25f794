import { type CustomField, type CustomFieldGroup, fieldsOf } from './fields'

/** The id tells options of one name apart. Otherwise it says nothing: a stored choice may come with the field's own id. */
function sharedNameId({ fieldId, fieldValue, fieldValues }: CustomField) {
  const options = (fieldValues ?? []).flatMap(group => group?.children ?? [])
  return options.filter(option => option.fieldValue === fieldValue).length > 1 ? fieldId : ''
}

/** What the user has entered, as a text to compare for unsaved changes. */
export const formValuesText = (groups: readonly CustomFieldGroup[]) =>
  JSON.stringify(
    fieldsOf(groups).map(field => [
      field.fieldValue || '',
      sharedNameId(field),
      field.cardNo || '',
      field.followImgs ?? [],
    ]),
  )
