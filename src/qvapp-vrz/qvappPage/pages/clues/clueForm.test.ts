/*
 * Checks a clue form on its way from the server's layout to the groups on screen, and back to the
 * fields that are saved. The order and edit rights are tested on one shared form, the conversion
 * of values and the required check on single fields.
 */
import { describe, expect, it } from 'vitest'
import type { CustomField } from '@/qvapp-vrz/components/customFromItem/fields'
import { clueFormToGroups, clueInfoFields, groupsToDynamicFields, missingClueValue } from './clueForm'

/**
 * Holds two remarks whose names differ in case, a follow text that comes first and a group without
 * fields, so the ordering tests meet each of these.
 */
const form = [
  { label: 40, fields: [{ colName: 'followContent' }] },
  {
    label: 25,
    fields: [{ colName: 'name', enableEdit: false }, { colName: 'phone' }, { colName: 'knowWay' }],
  },
  {
    label: 99,
    fields: [
      { colName: 'Remark', fieldId: 1 },
      { colName: 'age', enableEdit: false },
      { colName: 'remark', fieldId: 2 },
    ],
  },
  { label: 11, fields: null },
]

describe('the order of a clue form', () => {
  // Seven fields go in and six are expected: only the first remark gets the 备注 group, and the
  // second is not shown in another one.
  it('moves the first remark and follow text to groups of their own, and applies the edit rights', () => {
    const groups = clueFormToGroups(form)
    expect(groups.map(group => [group.name, group.data!.map(field => field.enableEdit)])).toEqual([
      ['客户属性', [true, false, true]],
      ['', [false]],
      ['备注', [true]],
      ['跟进', [true]],
    ])
    // The fieldId 1 shows that the first remark was found in spite of its capital letter.
    expect(groups[2].data![0]).toMatchObject({ fieldId: 1, maxLength: 200, fieldFormat: 2 })
  })

  // Unlike the groups, this flat list keeps both remarks, and the follow text moves from first to
  // last.
  it('lists every remark before the follow text, and no know-way', () => {
    expect(clueInfoFields(form).map(field => field.colName)).toEqual([
      'name',
      'phone',
      'age',
      'Remark',
      'remark',
      'followContent',
    ])
  })
})

const row = (phone: string) => ({ phone, areaCode: '86', isDelete: true })

// A blank phone row leaves no trace in the saved value. `intentLevel` saves the key of its option,
// where the key 0 must not be lost as empty, whereas `area` saves its text although an option
// matches. Lists are joined with commas, and null becomes an empty text.
it.each<[CustomField, unknown]>([
  [{ colName: 'phone', selectCodeArr: [row(''), row('13800001111')] }, '13800001111'],
  [{ colName: 'intentLevel', fieldValue: 'A级', fieldValues: [{ fieldKey: 0, fieldValue: 'A级' }] }, '0'],
  [{ colName: 'gender', fieldValue: '女', fieldValues: null }, '女'],
  [{ colName: 'area', fieldValue: '89㎡', fieldValues: [{ fieldKey: 3, fieldValue: '89㎡' }] }, '89㎡'],
  [{ fieldValue: ['学区', '采光'] }, '学区,采光'],
  [{ fieldValue: null }, ''],
])('saves %j as %j', (field, saved) => {
  expect(groupsToDynamicFields([{ data: [field] }])[0].fieldValue).toBe(saved)
})

it('saves the typed certificate number', () => {
  const field = { colName: 'cardType', fieldValue: '护照', cardNo: 'E12345678' }
  expect(groupsToDynamicFields([{ data: [field] }])).toMatchObject([field])
})

// The message depends on the kind of value: an empty text is to be filled in, an empty list to be
// chosen from. The number 0 counts as filled, and a field that cannot be edited is not demanded.
it.each([
  [{ fieldValue: '' }, '请填入预算'],
  [{ fieldValue: [] }, '请选择预算'],
  [{ fieldValue: 0 }, undefined],
  [{ fieldValue: '', enableEdit: false }, undefined],
])('checks the required field %j', (field, message) => {
  // The case is spread last, so its `enableEdit: false` replaces the default.
  expect(
    missingClueValue([{ data: [{ fieldName: '预算', required: true, enableEdit: true, ...field }] }]),
  ).toBe(message)
})
