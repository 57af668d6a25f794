import { type CustomFieldGroup, fieldsOf } from '@/qvapp-vrz/components/customFromItem/fields'
import { checkCustomForm } from '@/qvapp-vrz/components/customFromItem/formCheck'

/** The first problem in display order. A report needs a number even where the field is optional. */
export function recommendProblem(form: CustomFieldGroup[]) {
  for (const field of fieldsOf(form)) {
    const problem = checkCustomForm([{ data: [field] }], { phones: true })
    if (problem) return problem.message
    if (field.colName === 'phone' && !field.fieldValue) return '手机号格式不正确'
  }
}

/** The phone field keeps its value complete with area codes, so nothing is prefixed here. */
export const submittedPhone = (form: CustomFieldGroup[]): string =>
  fieldsOf(form)
    .filter(field => field.colName === 'phone')
    .at(-1)?.fieldValue ?? ''
