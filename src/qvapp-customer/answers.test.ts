/** Every form keeps an answer as the server holds it, however it was sent, and adds to it what the user picks. */
import { expect, it } from 'vitest'
import { chosenLeaves, syncByActiveIds } from '@/components/picker/treeChoice'
import { encodeField, groupFields } from '@/qvapp-beta/collect-cus-info/form'
import { editedValue, entryOf, treeValue } from '@/qvapp-beta/utils/fieldEdit'
import { isTree, treeToEdit, withEdit, type PankeField } from '@/qvapp-beta/utils/pankeField'
import type { ValueStruct } from '@/utils/answers'
import {
  applyCustomerTagsToPortrait,
  chooseValues,
  chosenValues,
  normalizeField,
  savedTags,
} from '@/utils/portraitFields'
import { editedChange, prepareField, treeChange } from './components/portraitEdit'

const option = (id: string, name: string, parentId = '') => ({ id, name, value: name, parentId })
/**
 * The names are chosen to collide with the text format: 3 contains the comma that separates
 * answers, and 4 begins with 其他-, the mark that also precedes a typed text.
 */
const choices = [
  option('1', '学区'),
  option('2', '地铁口'),
  option('3', '商业,配套'),
  option('4', '其他-外地'),
]
/**
 * 12 and 22 are both called 其他, so the bare name does not tell which is meant; the id or the path,
 * such as 线下/其他, does.
 */
const tree = [
  option('1', '线上'),
  option('11', '抖音', '1'),
  option('12', '其他', '1'),
  option('2', '线下'),
  option('21', '自然到访', '2'),
  option('22', '其他', '2'),
]
/**
 * Types above 7 take the tree here, the others the flat list; the cases below use 2 and 9.
 */
const optionsOf = (type: number) => (type > 7 ? tree : choices)
const plain = (value: string): ValueStruct => ({ valueId: '', value, isOther: 0 })

interface Stored {
  value?: string
  valueId?: string | null
  valueStructs?: ValueStruct[]
}
/**
 * The stored answer is spread in last and unchanged, so a case decides which of value, valueId and
 * valueStructs is there at all.
 */
const reviewField = (type: number, stored: Stored): PankeField => ({
  fieldId: '1',
  title: '关注点',
  bizValueType: type,
  supportOther: type > 7 ? 0 : 1,
  options: optionsOf(type).map(({ id, value, parentId }) => ({
    valueId: id,
    value,
    valueParentId: parentId,
  })),
  ...(stored as object),
})

/** What a tree popup hands back after a tap on one more leaf. */
function leavesWith(field: PankeField, more: string[]) {
  // The added ids join those already active, so the earlier choice stays part of the result.
  const { list, activeIds } = treeToEdit(field)
  return chosenLeaves(syncByActiveIds(list, [...activeIds, ...more]))
}
/**
 * Ticks the added options and leaves the existing ticks alone, typed text included.
 */
const optionsWith = (field: PankeField, more: string[]) =>
  entryOf(field).options.map(one => ({ ...one, checked: one.checked || more.includes(one.valueId) }))

/**
 * Sends the field as the whole review form does. Untouched, it goes straight from grouping to
 * encoding, so ids that were not stored stay empty: '线上/抖音,线下/自然到访' goes back with no id. After a
 * pick it passes through withEdit and gets leaf ids, such as 11,21,22.
 */
function reviewForm(type: number, stored: Stored, more: string[], isCentre = false) {
  // The test counts on the field being in the third group, for both values of isCentre.
  let [field] = groupFields({ completeList: [reviewField(type, stored)] }, isCentre)[2].list
  if (more.length) {
    const list = optionsWith(field, more)
    const optionValue = list.filter(({ checked }) => checked)
    const otherValue = optionValue.find(({ otherVal }) => otherVal)?.otherVal
    const leaves = isTree(field) ? leavesWith(field, more) : undefined
    field = withEdit(field, { list, optionValue, otherValue, leaves })
  }
  const { value, valueId } = encodeField(field, isCentre)
  return `${valueId} ${value}`
}
/**
 * Sends the field as a popup for one field does. It goes through the edit even when nothing is
 * added, as if the user confirmed without a change. That is why a path stored without ids comes
 * back with them here, as 1/11,2/21, and why typed text adds 'other' to the ids.
 */
function reviewPopup(type: number, stored: Stored, more: string[]) {
  const field = reviewField(type, stored)
  const { value, valueId } = isTree(field)
    ? treeValue(
        field,
        leavesWith(field, more),
        leavesWith(field, more).map(({ path }) => path),
      )
    : editedValue(field, { ...entryOf(field), options: optionsWith(field, more) })
  return `${valueId} ${value}`
}
/**
 * Gives the ids separated by spaces, then the typed text: option 4 beside the typed 安静 reads '4
 * 安静'. Names of options do not appear, since the change carries just ids and typed text.
 */
function profile(type: number, { value, ...stored }: Stored, more: string[]) {
  const tag = { fieldId: '1', tagName: '关注点', bizValueType: type, tagValue: value, ...stored }
  const field = prepareField({ ...tag, supportOther: type > 7 ? 0 : 1 } as never, optionsOf(type))
  const { change } = isTree(field)
    ? treeChange(field, leavesWith(field, more))
    : editedChange(editedValue(field, { ...entryOf(field), options: optionsWith(field, more) }))
  return [...(change.valueIds ?? []), change.otherValue ?? ''].join(' ').trim()
}
/**
 * Gives the saved text alone, without ids. A stored answer that has an id but no text therefore
 * comes out as undefined while untouched.
 */
function editForm(type: number, { value: tagValue, valueId }: Stored, more: string[]) {
  const config = {
    fieldName: '关注点',
    fieldFormat: type,
    selectors: optionsOf(type),
    supportOther: type < 8,
  }
  const loaded = [{ tagName: '关注点', tagValue, valueId }]
  // Field and tag are linked by the shared name 关注点; neither object carries a field id.
  const [field] = applyCustomerTagsToPortrait([normalizeField(config)], loaded)
  // New picks are appended to the present values, so this form keeps the order of picking:
  // 其他-外地,地铁口, where the review forms send option order, 地铁口,其他-外地. Typed text still comes last.
  const now = more.length ? { ...field, ...chooseValues(field, [...chosenValues(field), ...more]) } : field
  return savedTags([now], loaded)[0]?.tagValue
}

/**
 * The order must match the array of forms in the test body.
 */
type Sent = [form: string, popup: string, profile: string, edit: string | undefined]
// A row holds its title, the field type, the stored answer, what the four forms send untouched,
// the id that is added, and what they send then. Removed options must survive: id 9 is in no list,
// yet 1,9 plus 2 becomes 1,2,9. An ambiguous name gets no id: 其他 fits 12 and 22, so after adding
// 11 the popup sends '1/11,' with an empty place for it.
it.each<[string, number, Stored, Sent, string, Sent]>([
  [
    'options with a comma in a name',
    2,
    { value: '学区,商业,配套', valueId: '1,3' },
    ['1,3 学区,商业,配套', '1,3 学区,商业,配套', '1 3', '学区,商业,配套'],
    '2',
    ['1,2,3 学区,地铁口,商业,配套', '1,2,3 学区,地铁口,商业,配套', '1 2 3', '学区,商业,配套,地铁口'],
  ],
  [
    'an option named like a typed text',
    2,
    { value: '其他-外地', valueId: '4' },
    ['4 其他-外地', '4 其他-外地', '4', '其他-外地'],
    '2',
    ['2,4 地铁口,其他-外地', '2,4 地铁口,其他-外地', '2 4', '其他-外地,地铁口'],
  ],
  [
    'an option named like a typed text, beside one',
    2,
    { value: '其他-外地,安静' },
    ['4 其他-外地,安静', '4,other 其他-外地,安静', '4 安静', '其他-外地,安静'],
    '2',
    ['2,4 地铁口,其他-外地,安静', '2,4,other 地铁口,其他-外地,安静', '2 4 安静', '其他-外地,地铁口,安静'],
  ],
  [
    'a typed text that names an option',
    2,
    { value: '地铁口,其他-物业，学区', valueId: '2,OTHER' },
    ['2 地铁口,物业，学区', '2,other 地铁口,物业，学区', '2 物业，学区', '地铁口,物业，学区'],
    '3',
    [
      '2,3 地铁口,商业,配套,物业，学区',
      '2,3,other 地铁口,商业,配套,物业，学区',
      '2 3 物业，学区',
      '地铁口,商业,配套,物业，学区',
    ],
  ],
  [
    'a typed text alone',
    2,
    { value: '其他-物业、学区', valueId: 'OTHER' },
    [' 物业、学区', 'other 物业、学区', '物业、学区', '物业、学区'],
    '2',
    ['2 地铁口,物业、学区', '2,other 地铁口,物业、学区', '2 物业、学区', '地铁口,物业、学区'],
  ],
  [
    'an option that was removed',
    2,
    { value: '学区,泳池', valueId: '1,9' },
    ['1,9 学区,泳池', '1,9 学区,泳池', '1 9', '学区,泳池'],
    '2',
    ['1,2,9 学区,地铁口,泳池', '1,2,9 学区,地铁口,泳池', '1 2 9', '学区,地铁口,泳池'],
  ],
  [
    'a removed option that is only known by its id',
    2,
    { valueId: '1,9' },
    ['1,9 学区', '1,9 学区', '1 9', undefined],
    '2',
    ['1,2,9 学区,地铁口', '1,2,9 学区,地铁口', '1 2 9', '地铁口'],
  ],
  [
    'a leaf among namesakes',
    9,
    { value: '线下/其他', valueId: '2/22' },
    ['2/22 线下/其他', '2/22 线下/其他', '2/22', '线下/其他'],
    '11',
    ['11,22 线上/抖音,线下/其他', '1/11,2/22 线上/抖音,线下/其他', '1/11 2/22', '线下/其他,线上/抖音'],
  ],
  [
    'two leaves of one name',
    9,
    { value: '其他,其他', valueId: '12,22' },
    ['12,22 线上/其他,线下/其他', '1/12,2/22 线上/其他,线下/其他', '1/12 2/22', '线上/其他,线下/其他'],
    '11',
    [
      '11,12,22 线上/抖音,线上/其他,线下/其他',
      '1/11,1/12,2/22 线上/抖音,线上/其他,线下/其他',
      '1/11 1/12 2/22',
      '线上/其他,线下/其他,线上/抖音',
    ],
  ],
  [
    'leaves in one structure without ids',
    9,
    { value: '线下/其他,抖音', valueStructs: [plain('线下/其他,抖音')] },
    [' 线下/其他,线上/抖音', '1/11,2/22 线上/抖音,线下/其他', '1/11 2/22', '线下/其他,线上/抖音'],
    '21',
    [
      '11,21,22 线上/抖音,线下/自然到访,线下/其他',
      '1/11,2/21,2/22 线上/抖音,线下/自然到访,线下/其他',
      '1/11 2/21 2/22',
      '线下/其他,线上/抖音,线下/自然到访',
    ],
  ],
  [
    'two paths in one text',
    9,
    { value: '线上/抖音,线下/自然到访' },
    [' 线上/抖音,线下/自然到访', '1/11,2/21 线上/抖音,线下/自然到访', '1/11 2/21', '线上/抖音,线下/自然到访'],
    '22',
    [
      '11,21,22 线上/抖音,线下/自然到访,线下/其他',
      '1/11,2/21,2/22 线上/抖音,线下/自然到访,线下/其他',
      '1/11 2/21 2/22',
      '线上/抖音,线下/自然到访,线下/其他',
    ],
  ],
  [
    'a leaf by a name that two have',
    9,
    { value: '其他', valueId: null },
    [' 其他', ' 其他', '', '其他'],
    '11',
    ['11 线上/抖音,其他', '1/11, 线上/抖音,其他', '1/11', '其他,线上/抖音'],
  ],
  [
    'a leaf that was removed',
    9,
    { value: '线下/门店', valueId: '2/23' },
    ['2/23 线下/门店', '2/23 线下/门店', '2/23', '线下/门店'],
    '22',
    ['22,2/23 线下/其他,线下/门店', '2/22,2/23 线下/其他,线下/门店', '2/22 2/23', '线下/门店,线下/其他'],
  ],
])(
  '%s goes back from each form, untouched and with one more',
  (_, type, stored, untouched, more, changed) => {
    // Each form starts again from the stored answer, so the run with one more does not build on
    // the untouched run.
    const sent = (added: string[]) =>
      [reviewForm, reviewPopup, profile, editForm].map(form => form(type, stored, added))
    expect(sent([])).toEqual(untouched)
    expect(sent([more])).toEqual(changed)
    // The centre variant of the review form must send the same as the normal one after a pick.
    expect(reviewForm(type, stored, [more], true)).toBe(changed[0])
  },
)
