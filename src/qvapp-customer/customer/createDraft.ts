import { draftKeys } from '@/constants/storage'
import { scopedValue, userScope } from '@/services/scopedStorage'
import { chosenValues, type PortraitField } from '@/utils/portraitFields'

/** What stands in the fields, by their names. */
export const entriesOf = (fields: readonly PortraitField[]) =>
  Object.fromEntries(
    fields
      .filter(field => chosenValues(field).length)
      .map(({ fieldName, value, otherValue, showOtherInput }) => [
        fieldName,
        { value, otherValue, showOtherInput },
      ]),
  )

/** Only what is still among the fields. */
export const fillIn = (fields: readonly PortraitField[], entries: ReturnType<typeof entriesOf> = {}) =>
  fields.map(field => ({ ...field, ...entries[field.fieldName] }))

/** What was entered when the phone reloaded the app in the middle of the form. */
export interface CustomerDraft {
  /** The query with which the form was opened. */
  routeKey: string
  form: Record<string, any>
  phone: { value: string; areaCode: string; wayLabel: string }
  entries: ReturnType<typeof entriesOf>
}

/** The draft of whoever opens the form, also when their session ends before it is saved. */
export function useCustomerDraft() {
  const owner = userScope()
  return scopedValue<CustomerDraft>(draftKeys.customer, () => owner)
}
