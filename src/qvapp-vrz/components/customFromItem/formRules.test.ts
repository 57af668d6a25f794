/*
 * Exercises the form's rules as plain functions, without mounting a component. Small builders make
 * records in the shape that the server-described form uses, and the tests feed them to the check,
 * to the text compared for unsaved changes, to the phone row conversion and to the repeat warning.
 */
import { describe, expect, it } from 'vitest'
import type { CustomField } from './fields'
import { checkCustomForm, type FormCheckOptions, isIdCardNumber } from './formCheck'
import { formValuesText } from './formValuesText'
import { joinPhones, splitPhones } from './phoneRows'
import { cardRepeatText } from './useCardNumber'

const card = (fieldValue: string, cardNo: string): CustomField => ({
  colName: 'cardType',
  fieldValue,
  cardNo,
})
/**
 * In a row that can't be edited, phone holds the whole stored text, so the check must first strip
 * 00852 from 0085261230000.
 */
const phones = (fieldValue: string, editable = true): CustomField => ({
  colName: 'phone',
  fieldValue,
  selectCodeArr: splitPhones(fieldValue, editable),
})
/**
 * The leading group without data shows that such groups are skipped.
 */
const check = (data: CustomField[], options?: FormCheckOptions) =>
  checkCustomForm([{ data: null }, { data }], options)

describe('checkCustomForm', () => {
  // The code fails on its first character, as the pattern allows no 0 there.
  const code = { colName: 'enterpriseCode', required: 1, fieldValue: '01330106MA2H1QK73X' }
  // Number 330106199013011234 fails for its month 13, while the one with spaces and a small x
  // passes because it is normalised before the test.
  it.each<[CustomField, FormCheckOptions, string | undefined]>([
    [{ required: 1, fieldName: '姓名', fieldValue: '' }, {}, '请填入姓名'],
    [{ required: true, fieldName: '标签', fieldValue: [] }, {}, '请选择标签'],
    [{ ...card('身份证', ''), required: 1 }, {}, '请输入证件号码'],
    [card('中国护照', 'E12号'), {}, '证件号禁止输入文字'],
    [card('中国护照', '123'), {}, undefined],
    [card('身份证', '330106199013011234'), {}, '请输入正确的证件号码'],
    [card('身份证', '330106 19900101 123x'), {}, undefined],
    [code, { creditCode: true }, '请输入正确的社会信用代码'],
    [code, {}, undefined],
    [phones('138****0001,0085261230000'), { phones: true }, undefined],
    [phones('0085261230000', false), { phones: true }, undefined],
    [phones('0085284123456,0085221234567'), { phones: true }, undefined],
    [phones('138****0001,008526123'), { phones: true }, '手机号格式不正确'],
    [phones('123'), {}, undefined],
  ])('%j with %j', (field, options, message) => expect(check([field], options)?.message).toBe(message))

  it('looks past a missing value for a wrong one only when asked to', () => {
    // By default the check stops at the missing name and never reaches the phone.
    const form = [{ required: 1, fieldName: '姓名' }, phones('123')]
    expect(check(form, { phones: true })?.kind).toBe('missing')
    expect(check(form, { phones: true, formatFirst: true })?.kind).toBe('format')
  })

  it('lets a page that saves with gaps pass a wrong document number, but never a wrong phone', () => {
    const options = { phones: true, formatFirst: true }
    // Stars fail the id pattern, but with formatFirst this is only remembered as a gap, so the
    // loop goes on and a later wrong phone is returned first.
    const masked = card('身份证', '3301**********1234')
    expect(check([masked], options)?.kind).toBe('missing')
    expect(check([masked, phones('123')], options)?.message).toBe('手机号格式不正确')
  })

  it('accepts fewer birth years in deal forms', () => {
    // The birth year is 2100: the wide rule takes centuries 20 to 39, the narrow one 18 to 20.
    expect(isIdCardNumber('330106210001011234')).toBe(true)
    expect(isIdCardNumber('330106210001011234', { narrowYears: true })).toBe(false)
  })
})

it('tells a choice from one of the same name in another group, but not from itself', () => {
  const option = (fieldId: number, fieldValue: string) => ({ fieldId, fieldValue })
  const fieldValues = [
    { children: [option(1, '其他')] },
    { children: [option(2, '其他'), option(3, '老客户')] },
  ]
  const textOf = (fieldValue: string, fieldId: number | string) =>
    formValuesText([{ data: [{ fieldId, fieldValue, fieldValues }] }])
  // Two options are called "其他", so the id becomes part of the text.
  expect(textOf('其他', 1)).not.toBe(textOf('其他', 2))
  // Before the first choice, the id is the field's own.
  expect(textOf('老客户', 3)).toBe(textOf('老客户', 'source'))
  // An empty value matches no option, so a differing id must not look like an unsaved change.
  expect(textOf('', '')).toBe(textOf('', 'source'))
})

it.each([true, false])('joins the rows back to the stored text (editable: %s)', editable => {
  const stored = '13800000001,00886912345678,138****0002'
  const rows = splitPhones(stored, editable)
  expect(rows[1]).toEqual({
    areaCode: '00886',
    phone: editable ? '912345678' : '00886912345678',
    isDelete: editable,
  })
  // The added row has an area code but no number, and must not leave a lone 00852 or a trailing
  // comma.
  expect(joinPhones([...rows, { areaCode: '00852', phone: '', isDelete: true }])).toBe(stored)
})

// A full number has its middle four digits hidden, and "#" masks turn into stars. Without a name
// or phone, a general word stands in.
it.each([
  [{ cusName: '林晓', cusPhone: '86_138 1234 6620' }, '林晓-138****6620'],
  [{ cusPhone: '138####6620' }, '138****6620'],
  [{ cardNo: '1' }, '该客户'],
])('names the holder %j', (holder, name) => expect(cardRepeatText(holder)).toBe(`与【${name}】证件号重复。`))
