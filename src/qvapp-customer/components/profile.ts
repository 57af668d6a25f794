/** The customer's profile: classes of fields, as lists show them and as a text says them. */
import type { CustomerTagClass, CustomerTagField } from '@/api/customerApi'
import { listOf } from '@/qv-base/http/dataOf'
import { shownValue } from './portraitEdit'

/** The field that a popup is opened for. */
export interface CustomerParam {
  type: 'customerinfo' | (string & {})
  fieldId: string
  noShow: boolean
  field: CustomerTagField
  /** Its name, with ":" and the value where there is one. */
  targetName: string
}

const aiMark = 2

/** The AI has filled it in. */
export const hasAiMark = (field: CustomerTagField) =>
  Boolean(shownValue(field)) && [field.tags ?? []].flat().map(Number).includes(aiMark)

export function customerParamOf(field: CustomerTagField): CustomerParam {
  const { fieldId, tagName, tagValue, noShow = false } = field
  return {
    type: 'customerinfo',
    fieldId,
    noShow: Boolean(noShow),
    field,
    targetName: tagValue ? `${tagName}:${tagValue}` : tagName,
  }
}

export const fieldsOf = (classes: readonly CustomerTagClass[] | null | undefined) =>
  listOf(classes).flatMap(({ tags }) => listOf(tags))

export const findByCode = (classes: readonly CustomerTagClass[], code: string) =>
  fieldsOf(classes).find(field => field.code === code)

const most = 6

/** Classes that lists show, known fields apart from those that are still open. `keepsNames` keeps the headings of the others. */
export const shownClasses = (classes: readonly CustomerTagClass[], keepsNames = false) =>
  listOf(classes)
    .map(({ name, noShow, tags }) => ({ name, tags: noShow ? [] : listOf(tags) }))
    .filter(({ name, tags }) => tags.length || (keepsNames && name))
    .map(({ name, tags }) => ({
      name,
      known: tags.filter(shownValue),
      open: tags.filter(field => !shownValue(field)),
    }))

export const isLong = (classes: readonly CustomerTagClass[]) =>
  fieldsOf(listOf(classes).filter(({ noShow }) => !noShow)).length > most

export const profileText = (classes: readonly CustomerTagClass[]) =>
  listOf(classes)
    .map(({ name, tags }) => {
      const fields = listOf(tags).map(field => {
        const value = shownValue(field)
        const name = field.tagName ?? ''
        return value ? `${name}：${value}` : name
      })
      return `${name ? `【${name}】` : ''}\n${fields.join(';\n')}`
    })
    .join('\n')
