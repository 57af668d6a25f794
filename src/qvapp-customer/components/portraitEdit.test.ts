/*
 * Follows a profile field through its editor: `prepareField` joins the stored value with the
 * option rows, the editor helpers turn that into a choice, and `editedChange` or `treeChange`
 * makes the request of it. Many cases save without touching anything, which must not lose or alter
 * the value. The last tests cover picking the current record and finding the recordings behind a
 * value.
 */
import { describe, expect, it } from 'vitest'
import { chosenLeaves, syncByActiveIds } from '@/components/picker/treeChoice'
import { editedValue, entryOf } from '@/qvapp-beta/utils/fieldEdit'
import { treeToEdit, type PankeField } from '@/qvapp-beta/utils/pankeField'
import { hitRecordings } from './fieldEvidence'
import { currentRecord, editedChange, prepareField, sentIds, treeChange } from './portraitEdit'

/**
 * Row 3 has status 0 and is no longer offered. The value of row 4 contains "、", which also serves
 * as a separator between values.
 */
const raw = [
  { id: '1', value: '学区', status: 1 },
  { id: '2', value: '地铁口', status: 1 },
  { id: '3', value: '车位', status: 0 },
  { id: '4', value: '商业、配套', status: 1 },
]
/** What the tree popup shows as chosen, and hands back when nobody taps. */
function openedLeaves(prepared: PankeField) {
  const { list, activeIds } = treeToEdit(prepared)
  return chosenLeaves(syncByActiveIds(list, activeIds))
}
const treeValues = (prepared: PankeField) => openedLeaves(prepared).map(({ value }) => value)
/**
 * `more` comes last, so the tree cases can replace the type 2 given here.
 */
const field = (more: object) => ({ fieldId: '306', tagName: '关注点', bizValueType: 2, ...more })

describe('a choice field for its editor', () => {
  // Ids found by text keep the order of the text: '地铁口, 学区' gives '2,1'. Splitting at each "、"
  // would break row 4 apart and lose its id. A typed text is trimmed and adds `other` to the ids.
  it.each([
    ['by its ids', { valueId: '2' }, '2', ['地铁口']],
    ['by its text where it has no ids', { tagValue: '地铁口, 学区' }, '2,1', ['地铁口', '学区']],
    ['by a text with "、" in a value', { tagValue: '学区,商业、配套' }, '1,4', ['学区', '商业、配套']],
    ['by a text joined with "、"', { tagValue: '学区、地铁口' }, '1,2', ['学区', '地铁口']],
    [
      'with the other text',
      { valueId: '2', otherValue: ' 楼间距 ', supportOther: 1 },
      '2,other',
      ['地铁口', '楼间距'],
    ],
  ])('%s', (_, more, valueId, values) => {
    const prepared = prepareField(field(more), raw)
    expect(prepared.valueId).toBe(valueId)
    expect(prepared.valueStructs?.map(({ value }) => value)).toEqual(values)
  })

  it('offers what is still in use, and the other choice once', () => {
    const ids = (options: object[]) =>
      entryOf(prepareField(field({ supportOther: 1 }), options)).options.map(({ valueId }) => valueId)
    expect(ids(raw)).toEqual(['1', '2', '4', 'other'])
    // The rows already bring an other choice, so it keeps its own id and no second one is added.
    expect(ids([...raw, { id: 'OTHER', value: '其他' }])).toEqual(['1', '2', '4', 'OTHER'])
  })
})

describe('a value that is no longer offered, or never was, is saved again', () => {
  // Option 3 is out of use and id 9 has no row at all, but both must survive a save. A typed text
  // keeps its own separators: '其他-安静,近' is one text, not two values. Where every part carries the
  // prefix, it is removed from each, which gives '安静、近'.
  it.each([
    ['by its id', { valueId: '1,3' }, { valueIds: ['1', '3'] }],
    ['by its text', { tagValue: '车位' }, { valueIds: ['3'] }],
    ['without its option', { valueId: '1,9', tagValue: '学区,泳池' }, { valueIds: ['1', '9'] }],
    ['typed', { valueId: '2', otherValue: '安静、近' }, { valueIds: ['2'], otherValue: '安静、近' }],
    [
      'typed, without its own field',
      { valueId: '2,other', tagValue: '地铁口,其他-安静,近' },
      { valueIds: ['2'], otherValue: '安静,近' },
    ],
    [
      'typed, by its text',
      { tagValue: '学区、其他-安静、其他-近' },
      { valueIds: ['1'], otherValue: '安静、近' },
    ],
  ])('%s', (_, more, change) => {
    const prepared = prepareField(field(more), raw)
    expect(editedChange(editedValue(prepared, entryOf(prepared))).change).toEqual(change)
  })

  it.each([
    ['by its ids', { bizValueType: 9, valueId: '2,5/3' }, ['地铁口', '车位'], ['2', '5/3']],
    ['by its text', { bizValueType: 8, tagValue: '配套/车位' }, ['车位'], ['5/3']],
    [
      'without its leaf',
      { bizValueType: 9, valueId: '2,5/8', tagValue: '地铁口,泳池' },
      ['地铁口', '泳池'],
      ['2', '5/8'],
    ],
  ])('in a tree %s', (_, more, values, valueIds) => {
    // Row 3 moves under row 5, so its id in a tree is the path '5/3'. There is no row 8, so '5/8'
    // has to be kept with the text 泳池 from the stored value.
    const rows = [
      ...raw.map(one => (one.id === '3' ? { ...one, parentId: '5' } : one)),
      { id: '5', value: '配套' },
    ]
    const prepared = prepareField(field(more), rows)
    expect(treeValues(prepared)).toEqual(values)
    expect(treeChange(prepared, openedLeaves(prepared)).change).toEqual({ valueIds })
  })
})

describe('what is sent', () => {
  it('of choices: ids, and the other text by itself', () => {
    const { change, shown } = editedChange({
      valueStructs: [
        { valueId: '1', value: '学区', isOther: 0 },
        { valueId: 'other', value: '楼间距', isOther: 1 },
      ],
      otherValue: '楼间距',
    })
    // `other` is no real option id, so it stays out of `valueIds` and the typed text goes
    // separately. `sentIds` puts it back at the end, and the shown text marks it with a prefix.
    expect(change).toEqual({ valueIds: ['1'], otherValue: '楼间距' })
    expect(shown).toBe('学区,其他-楼间距')
    expect(sentIds(change)).toBe('1,other')
  })

  it('of an emptied field: the empty value itself', () => {
    // An emptied field must still be sent, or the old value would stay. The number 0 is a value,
    // not an empty field, and becomes '0'.
    expect(editedChange({ value: '' }).change).toEqual({ fieldValue: '' })
    expect(editedChange({ valueStructs: [] })).toEqual({ change: { valueIds: [] }, shown: '' })
    expect(editedChange({ value: 0 }).change).toEqual({ fieldValue: '0' })
  })

  it('of trees: the ids from the top down', () => {
    // These rows carry `name` where others carry `value`. The parents of c are b and then a, so
    // its path is 'a/b/c'; d has no parent and stays 'd'.
    const rows = [
      { id: 'a', name: '主城区' },
      { id: 'b', parentId: 'a', name: '西湖区' },
      { id: 'c', parentId: 'b', name: '文三路' },
      { id: 'd', name: '余杭区' },
    ]
    const chosen = [
      { id: 'c', value: '文三路', name: '文三路', path: '主城区/西湖区/文三路' },
      { id: 'd', value: '余杭区', name: '余杭区', path: '余杭区' },
    ]
    const several = prepareField(field({ bizValueType: 9, valueId: 'a/b/c,d' }), rows)
    expect(treeValues(several)).toEqual(['文三路', '余杭区'])
    expect(treeChange(several, chosen)).toEqual({
      change: { valueIds: ['a/b/c', 'd'] },
      shown: '主城区/西湖区/文三路,余杭区',
    })
    // Type 8 takes a single value: two leaves are handed in and only the first is sent.
    const one = prepareField(field({ bizValueType: 8, tagValue: '主城区/西湖区/文三路' }), rows)
    expect(treeValues(one)).toEqual(['文三路'])
    expect(treeChange(one, chosen).change.valueIds).toEqual(['a/b/c'])
  })
})

it('takes the value of the field itself, an emptied one too', () => {
  const other = { fieldId: '9', tagValue: '三房' }
  // The number 306 finds the id '306', and the empty text counts as that field's value instead of
  // giving way to 三房.
  expect(currentRecord([other, { fieldId: '306', tagValue: '' }], 306)?.tagValue).toBe('')
  // With no record for 306, the one that has a value is taken, not the one without.
  expect(currentRecord([{ fieldId: '8' }, other], 306)).toBe(other)
})

it('finds the recordings in which a value was said', () => {
  // An empty `speechId` makes a hit not count, which rules out the 学区 in recording 1.
  const hit = (beginTime: number, speechName: string, speechId = 's') => ({
    beginTime,
    speechList: [{ speechId, speechName }],
  })
  const records = [
    { audioId: '1', hitItemList: [hit(5, '车位'), hit(9, '学区', '')] },
    { audioId: '2', hitItemList: [hit(7000, '学区'), hit(8000, '地铁口')] },
    { audioId: '2', hitItemList: [hit(100, '学区')] },
  ]
  // Recording 2 is listed twice but named once. The start is that of the first hit, not the
  // earliest: names are tried in the order given, so 地铁口 at 8000 comes before 学区 at 7000 and 100.
  expect(hitRecordings(records, ['地铁口', '学区'])).toEqual({ ids: ['2'], startTime: 8000 })
  expect(hitRecordings(records, ['采光']).ids).toEqual([])
})
