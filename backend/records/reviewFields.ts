/** The fields of a review table: the customer's profile, and a few that only the review asks for. */
import type { PankeField, PankeValueStruct } from '../../src/qvapp-beta/utils/pankeField'
import { refuse } from '../server/service'
import type { Customer } from '../world/customers'
import { noteChange, whereSaid } from '../world/portrait'
import { profileFields } from '../world/profile'
import type { Review } from '../world/reviews'
import { wholePercent } from './board/figures'
import { splitChoices } from './formFields'

/**
 * `code` marks a field of the customer's profile and decides where its value lives: with a code it
 * is read from the customer, without one from the review.
 */
type Definition = PankeField & { className: string; code?: string }

/**
 * Each row holds an id, a name and the parent's id, which is empty for a city. 其他 occurs under
 * both cities, so a name alone doesn't identify a district.
 */
const districts = [
  ['1', '杭州', ''],
  ['11', '西湖区', '1'],
  ['12', '滨江区', '1'],
  ['13', '其他', '1'],
  ['2', '绍兴', ''],
  ['21', '柯桥区', '2'],
  ['22', '越城区', '2'],
  ['23', '其他', '2'],
].map(([valueId, value, valueParentId]) => ({ valueId, value, valueParentId }))
const own = (fieldId: string, title: string, bizValueType: number, more: object = {}): Definition => ({
  fieldId,
  title,
  bizValueType,
  className: '顾问判断',
  ...more,
})
/**
 * These have no `code`, so their answers stay in the review. The flags given here override the
 * defaults in `reviewFields`.
 */
const ownFields = [
  own('351', '成交把握', 4, { remark: '按本次接待判断一个月内成交的可能', aiAnalysis: 0 }),
  own('352', '目标学校', 3),
  own('353', '户籍所在', 8, { options: districts }),
  own('354', '看过的区域', 9, { options: districts }),
  own('355', '线上带看链接', 6, { manualModify: 0, fieldStatus: 0 }),
  own('356', '购房资格', 3, { required: 1, manualModify: 0, remark: '由后台核验后填入' }),
]

/** The school is asked only of those who buy for one, the right to buy only of those from elsewhere in the province. */
export const showRules = [
  {
    fieldId: '352',
    relation: 'custom',
    relationValue: 'a|b',
    conditions: [
      { name: 'a', rule: { fieldId: '301', values: [{ valueId: '301-3' }] } },
      { name: 'b', rule: { fieldId: '306', values: [{ valueId: '306-1' }] } },
    ],
  },
  {
    fieldId: '356',
    relation: 'custom',
    relationValue: 'a',
    conditions: [{ name: 'a', rule: { fieldId: '319', values: [{ valueId: '319-2' }] } }],
  },
]

/**
 * Fixed options make a profile field a choice, type 2 for several and 1 for one; without options
 * its format decides, with 3 as the fallback. Option ids count from 1 by position, so the third
 * option of field 301 is 301-3. `showRules` names such ids, so reordering a field's options
 * changes what those rules refer to.
 */
const definitions = (estateId: string): Definition[] => [
  ...profileFields(estateId).map(({ fieldId, code, name, className, values, many, format = 3 }) => ({
    fieldId,
    code,
    className,
    title: name,
    bizValueType: values.length ? (many ? 2 : 1) : ({ 4: 7, 5: 5, 7: 7 }[format] ?? 3),
    required: Number(['purpose', 'budget', 'house_type', 'family'].includes(code)),
    supportOther: Number(['focus', 'competitor', 'amenities'].includes(code)),
    options: values.map((value, index) => ({ valueId: `${fieldId}-${index + 1}`, value })),
  })),
  ...ownFields,
]

/**
 * Merges each definition with its current value. For a profile field the text is the customer's
 * present one, even if the review saved an earlier answer; the saved record then supplies just the
 * history, such as `oldValue`.
 */
export function reviewFields(customer: Customer, review: Review): Definition[] {
  return definitions(customer.estateId).map(field => {
    const saved = review.fields[field.fieldId]
    const text = (field.code ? customer.profile[field.code] : saved?.value) ?? ''
    // Types 1 and 2 are choices, 8 and 9 are trees, and what lies between is plain text.
    const isChoice = field.bizValueType < 3
    const isTree = field.bizValueType > 7
    const isOption = (part: string) => field.options?.some(option => option.value === part)
    // Choices are joined by 、 and trees by a comma. Dropping empty parts means that an empty text
    // yields no structures at all.
    const stored = (isChoice || isTree ? text.split(isTree ? ',' : '、') : [text]).filter(Boolean)
    // A typed text may hold the mark that joins the options.
    const typed = isChoice ? stored.filter(part => !isOption(part)).join('、') : ''
    // Known options come first and the rest becomes a single typed entry. If only A is an option,
    // "x、A、y" turns into A and "x、y".
    const parts = isChoice ? [...stored.filter(isOption), typed].filter(Boolean) : stored
    const valueStructs = parts.map((value, index): PankeValueStruct => {
      // A tree answer saves one id path per part, and the last step is the chosen node:
      // "1/11,2/21" gives 11 and 21. Reading `saved` is sound here because trees have no `code`,
      // so their text can come only from a saved answer. For the other types the id is found by
      // the option's name.
      const valueId =
        (isTree
          ? saved.valueId.split(',')[index]?.split('/').at(-1)
          : field.options?.find(option => option.value === value)?.valueId) ?? ''
      // Once an answer is saved, a value no longer counts as recognised from speech, even if the
      // customer said it.
      return {
        value,
        valueId,
        isOther: isChoice && !valueId ? 1 : 0,
        aiRecall: !saved && Boolean(whereSaid(customer, value)),
      }
    })
    const isAi = valueStructs.some(({ aiRecall }) => aiRecall)
    // The order of the spread matters: the defaults come first so that a definition can override
    // them, the computed values last so that it can't. Tag 2 marks a recognised value, tag 1 a
    // saved change to a field that was empty before.
    return {
      manualModify: 1,
      fieldStatus: 1,
      aiAnalysis: 1,
      isShow: true,
      structured: Number(isChoice || isTree),
      ...field,
      value: parts.join(','),
      valueId: valueStructs
        .map(({ valueId, isOther }) => valueId || (isOther ? 'OTHER' : ''))
        .filter(Boolean)
        .join(','),
      valueStructs,
      aiRecall: isAi,
      oldValue: saved?.oldValue,
      tags: isAi ? [2] : saved && text && !saved.oldValue && saved.isChanged ? [1] : [],
    }
  })
}

/**
 * Groups the fields in the order in which their classes first appear. `classId` is the position in
 * that order, so it can shift when the fields change.
 */
export function fieldClasses(customer: Customer, review: Review) {
  const fields = reviewFields(customer, review)
  return [...new Set(fields.map(({ className }) => className))].map((className, index) => ({
    classId: String(index + 1),
    className,
    fieldList: fields.filter(field => field.className === className),
  }))
}

interface Answer {
  fieldId?: string
  value?: unknown
  valueId?: string
  valueStructs?: Partial<PankeValueStruct>[] | null
}

/** A choice is what its structures name; without them its text is taken apart. */
function chosenTexts({ options = [] }: Definition, { value, valueStructs }: Answer) {
  // A known `valueId` wins over the text sent with it. An empty list of structures means that
  // nothing is chosen; just a missing one falls back to splitting the text.
  const texts = valueStructs?.map(
    struct => options.find(({ valueId }) => valueId === struct.valueId)?.value ?? struct.value ?? '',
  )
  return (
    texts?.filter(Boolean) ??
    splitChoices(
      String(value ?? ''),
      options.map(option => option.value),
    )
  )
}

/** Stores an answer; profile fields also change the customer. */
export function saveField(customer: Customer, review: Review, answer: Answer) {
  const field =
    reviewFields(customer, review).find(({ fieldId }) => fieldId === answer.fieldId) ??
    refuse('400', '字段不存在或已停用')
  // An undefined value leaves everything as it was, while null becomes empty text and clears the
  // answer.
  if (answer.value === undefined) return
  const value = String(answer.value ?? '')
  // `field.value` joins its parts with commas, so the answer to a multiple choice must arrive
  // joined the same way to count as unchanged.
  const isChanged = value !== field.value
  // Saving the same value again keeps the earlier `isChanged` and `oldValue`, because the old
  // record is spread first and the two are written just on a change.
  review.fields[field.fieldId] = {
    ...review.fields[field.fieldId],
    value,
    valueId: answer.valueId ?? '',
    ...(isChanged && { isChanged, oldValue: field.value }),
  }
  if (!field.code || !isChanged) return
  // Choices go into the profile joined by 、, the mark at which `reviewFields` splits them again.
  const stored = field.bizValueType < 3 ? chosenTexts(field, answer).join('、') : value
  // The change has to be noted before the profile is overwritten, as the old text is read from
  // there.
  noteChange(customer, field.code, stored, customer.profile[field.code] ?? '')
  if (stored) customer.profile[field.code] = stored
  else delete customer.profile[field.code]
}

/**
 * Counts every field of the table, including those that `showRules` makes conditional.
 */
export function completionRate(customer: Customer, review: Review) {
  const fields = reviewFields(customer, review)
  return wholePercent(fields.filter(({ value }) => value).length, fields.length)
}
/**
 * Saving a required field lowers this rate if its value had been recognised, since a saved answer
 * ends `aiRecall`.
 */
export function aiRate(customer: Customer, review: Review) {
  const required = reviewFields(customer, review).filter(field => field.required)
  return wholePercent(required.filter(field => field.aiRecall).length, required.length)
}

export const describeFields = (fields: { title?: string; value?: string }[]) =>
  fields
    .filter(({ value }) => value)
    .map(({ title, value }) => `${title}：${value}`)
    .join('\n')
