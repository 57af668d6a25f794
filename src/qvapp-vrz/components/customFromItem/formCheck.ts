import { checkPhoneByAreaCode } from '@/utils/phoneWay'
import { type CustomField, type CustomFieldGroup, fieldsOf, normaliseCardNo, residentIdType } from './fields'
import { fullPhone, isMaskedPhone, phoneWithoutCode, splitPhones } from './phoneRows'

export interface FormProblem {
  field: CustomField
  message: string
  /** `missing`: a required value is absent. `format`: a given value is wrong, or not ready. */
  kind: 'missing' | 'format'
}

export interface FormCheckOptions {
  /** Checks every number of the phone field for its area code. */
  phones?: boolean
  /** The numbers on file, joined by ",". They may be virtual or foreign, and aren't checked. */
  storedPhones?: string
  /** Checks the unified social credit code of a required `enterpriseCode` field. */
  creditCode?: boolean
  /** For pages that may save with gaps: a wrong value comes first, and a wrong document number counts as a gap. */
  formatFirst?: boolean
}

const creditCodePattern = /^[1-9A-GY][1239]\d{6}[0-9A-Z]{10}$/

/** The check digit is not verified. The deal forms accept fewer years: `narrowYears`. */
export const isIdCardNumber = (text: string, { narrowYears = false } = {}) =>
  new RegExp(
    `^[1-9]\\d{5}(18|19|${narrowYears ? '20' : '[23]\\d'})\\d{2}(0[1-9]|1[0-2])(0[1-9]|[12]\\d|3[01])\\d{3}[\\dXx]$`,
  ).test(text)

function missingValue({ required, fieldValue, fieldName, colName, cardNo }: CustomField) {
  if (!required) return
  if (!fieldValue) return `请填入${fieldName ?? ''}`
  if (Array.isArray(fieldValue) && !fieldValue.length) return `请选择${fieldName ?? ''}`
  if (colName === 'cardType' && !cardNo) return '请输入证件号码'
}

function hasWrongPhone({ selectCodeArr, fieldValue }: CustomField, storedPhones = '') {
  const stored = storedPhones.split(',')
  return (selectCodeArr ?? splitPhones(fieldValue, true)).some(row => {
    const phone = phoneWithoutCode(row)
    return (
      phone &&
      !stored.includes(fullPhone(row)) &&
      !isMaskedPhone(phone) &&
      !checkPhoneByAreaCode(phone, row.areaCode)
    )
  })
}

function wrongValue(field: CustomField, options: FormCheckOptions) {
  const { colName, fieldValue, required } = field
  if (field.uploading) return '图片上传中，请稍候'
  if (
    colName === 'enterpriseCode' &&
    options.creditCode &&
    required &&
    fieldValue &&
    !creditCodePattern.test(fieldValue)
  )
    return '请输入正确的社会信用代码'
  if (colName === 'phone' && options.phones && hasWrongPhone(field, options.storedPhones))
    return '手机号格式不正确'
  if (colName !== 'cardType' || !field.cardNo) return
  field.cardNo = normaliseCardNo(fieldValue, field.cardNo)
  if (/[\u4e00-\u9fa5]/.test(field.cardNo)) return '证件号禁止输入文字'
  if (fieldValue === residentIdType && !isIdCardNumber(field.cardNo)) return '请输入正确的证件号码'
}

/** The first problem of a form in display order. Fields that are not drawn are checked too. */
export function checkCustomForm(
  groups: readonly CustomFieldGroup[] | null | undefined,
  options: FormCheckOptions = {},
): FormProblem | undefined {
  let firstMissing: FormProblem | undefined
  for (const field of fieldsOf(groups)) {
    const missing = missingValue(field)
    if (missing) firstMissing ??= { field, message: missing, kind: 'missing' }
    if (firstMissing && !options.formatFirst) break
    const wrong = wrongValue(field, options)
    if (!wrong) continue
    if (!options.formatFirst || field.colName !== 'cardType') return { field, message: wrong, kind: 'format' }
    firstMissing ??= { field, message: wrong, kind: 'missing' }
  }
  return firstMissing
}
