/*
 * Checks both directions of the visit form: stored and configured fields becoming grouped rows,
 * and rows becoming the request body. The build helper fills in what a case leaves out, so a case
 * names just the columns it is about. Payload cases skip the building step and hand one field
 * straight to visitFormToPayload.
 */
import { expect, it } from 'vitest'
import type { CustomField } from '@/qvapp-vrz/components/customFromItem/fields'
import { buildVisitForm, visitFormToPayload, type VisitFormSources } from './fields'

const sources: VisitFormSources = {
  followType: 20,
  pageType: 'create',
  form: {},
  source: {},
  knowWayList: [],
  tagList: [],
  selectedTags: [],
}
const options = [{ fieldKey: 0, fieldValue: 'A级' }]
/**
 * A field's position becomes its id unless it brings its own, so the keys of stored are positions:
 * { 1: 'E123' } is the value of the second field.
 */
const build = (
  fields: CustomField[],
  stored: Record<string, string> = {},
  more: Partial<VisitFormSources> = {},
) =>
  buildVisitForm(
    {
      cusOppFields: fields.map((field, fieldId) => ({ fieldId, fieldClassify: 11, ...field })),
      cusUsedOppFields: Object.entries(stored).map(([fieldId, fieldValue]) => ({ fieldId, fieldValue })),
    },
    { ...sources, ...more },
  )

it.each([
  ['stored', 'default', 'stored'],
  ['', 'default', 'default'],
  ['', '', 'page'],
])('stored %j and default %j give %j', (stored, fieldValue, shown) => {
  const [{ data }] = build([{ colName: 'name', fieldValue }], { 0: stored }, { form: { name: 'page' } })
  expect(data![0].fieldValue).toBe(shown)
})

// Ids 1 and 3 are cardNo and knowWay. The source has a value but an empty id, so the channel row
// stays empty.
it('completes the special columns, and drops the card number and unknown groups', () => {
  const groups = build(
    [
      { colName: 'cardType', fieldClassify: 25, fieldValues: [{ fieldValue: '身份证' }] },
      { colName: 'cardNo', fieldClassify: 25 },
      { colName: 'phone' },
      { colName: 'knowWay' },
      { colName: 'addr', fieldClassify: 99 },
    ],
    { 1: 'E123', 3: '62$$线下-路过' },
    { source: { id: '', value: '案场自访' } },
  )
  // Arrays must match in length here, so an extra row for cardNo or an extra group for classify 99
  // would fail.
  expect(groups).toMatchObject([
    {
      name: '基础信息',
      data: [
        { fieldFormat: 30, enableEdit: false },
        { otherId: '62', fieldValue: '线下-路过' },
        { colName: 'channel', fieldValue: '' },
      ],
    },
    { name: '客户属性', data: [{ fieldFormat: 35, fieldValue: '身份证', cardNo: 'E123' }] },
  ])
})

// The key 0 must be sent as 0: treating it as missing would turn 'A级' into '-1'.
it.each<[CustomField, object]>([
  [{ colName: 'intentLevel', fieldValue: 'A级', fieldValues: options }, { intentLevel: 0 }],
  [{ colName: 'intentLevel', fieldValue: '', fieldValues: options }, { intentLevel: '-2' }],
  [{ colName: 'intentLevel', fieldValue: 'Z级', fieldValues: null }, { intentLevel: '-1' }],
  [
    { colName: 'cardType', fieldValue: '其他' },
    { cardType: '', cardNo: '' },
  ],
  [{ colName: 'addr', fieldValue: '文华路' }, { addr: '文华路' }],
  [
    { colName: null, fieldId: 1, fieldName: '人数', fieldValue: '2' },
    { dynamicFields: [{ fieldId: 1, fieldName: '人数', fieldValue: '2' }] },
  ],
  [{ colName: 'remark', fieldValue: '' }, {}],
  [
    { colName: 'tag', fieldValue: [{ childrenTags: [{ tagId: '1' }] }, { childrenTags: null }] },
    { tags: [{ tagId: '1' }] },
  ],
])('sends %j as %j', (field, sent) => {
  expect(visitFormToPayload([{ data: [field] }])).toEqual({ dynamicFields: [], ...sent })
})
