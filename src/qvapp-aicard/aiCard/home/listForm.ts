/** The filter form of the badge home's two lists. */
import type { FilterForm } from '../../components/SearchFilter/options'

/**
 * The values index `filterKeys`; `none` has no entry there and so gets no filters.
 */
export const Tab = { none: -1, visits: 1, customers: 2 } as const

// prettier-ignore
const filterKeys: Record<number, string[]> = {
  [Tab.visits]: [
    'dateAll', 'visitSpecial', 'level2Type', 'intentLevelAi', 'cusStatus', 'dealStatuses', 'hasWarn', 'hasAudio',
    'compRate', 'serviceScore', 'visitTimer', 'demandRate', 'interactionRate',
    'ownerConsultantIds', 'majorUserIds', 'minorUserIds', 'status',
  ],
  [Tab.customers]: [
    'dateAll', 'intentLevelAi', 'cusStatus', 'ownerConsultantIds', 'majorUserIds', 'minorUserIds',
    'portraitTypeIds', 'portraitValueIds',
  ],
}

/**
 * `level2Type` takes its options from the server and is left out while there are none.
 */
export const filterKeysOf = (tabId: number, hasCommunicationTypes: boolean) =>
  (filterKeys[tabId] ?? []).filter(key => key !== 'level2Type' || hasCommunicationTypes)

/** In the order of their checks. The server spells the bounds of `compRate` in capitals. */
// prettier-ignore
const ranges = [
  { key: 'compRate', bound: 100, ends: ['MIN', 'MAX'], message: '请填写正确的执行率区间' },
  { key: 'serviceScore', bound: 100, ends: ['Min', 'Max'], message: '请填写正确的服务分区间' },
  { key: 'visitTimer', bound: 1000, ends: ['Min', 'Max'], message: '请填写正确的接待时长区间' },
  { key: 'demandRate', bound: 100, ends: ['Min', 'Max'], message: '请填写正确的挖需率区间' },
  { key: 'interactionRate', bound: 100, ends: ['Min', 'Max'], message: '请填写正确的互动率区间' },
]

// prettier-ignore
const cardListDefaultForm = (): FilterForm => ({
  serviceScore: [], visitTimer: [], interactionRate: [], demandRate: [], compRate: [],
  majorUserIds: [], minorUserIds: [], ownerConsultantIds: [],
  startTime: '', endTime: '', visitSpecial: '', level2Type: '', intentLevelAi: '', hasWarn: '', hasAudio: '',
  cusStatus: '', dealStatuses: '', portraitTypeIds: '', portraitValueIds: '', status: '',
})

/** The form with the two bound fields of each range filled in, and the message of the first invalid range. */
export function assignRangeAndCheck(given: FilterForm): { form: FilterForm; message?: string } {
  // The caller's form stays untouched: fields are set on this copy, and a range is replaced by a
  // new array instead of being edited.
  const form = { ...given }
  let firstMessage: string | undefined
  for (const { key, bound, ends, message } of ranges) {
    const range: unknown[] = given[key] || []
    // Defaults apply to undefined only, so '' is mapped to it and means an open end: ['', 40] for
    // `compRate` gives 0 and 40, and an empty range gives 0 and 100.
    const [min = 0, max = bound] = range.map(end => (end === '' ? undefined : Number(end)))
    // Written as a negation so that NaN fails too, since comparisons with it are false. The loop
    // goes on after a failure, because the bounds of the later ranges still have to be filled in.
    if (!(min >= 0 && min <= max && max <= bound)) firstMessage ??= message
    // For `visitTimer` this sets `visitTimerMin` and `visitTimerMax`.
    Object.assign(form, { [key + ends[0]]: min, [key + ends[1]]: max })
    // A range that nobody filled in stays empty; a half-filled one gets its missing end.
    if (range.length) form[key] = [min, max]
  }
  return { form, message: firstMessage }
}

/** The starting filter of a drill-down; the data board's payload wins over the query. */
export function sourceFormOf(
  query: Record<string, string | undefined>,
  payload?: FilterForm | null,
): FilterForm {
  // Empty text gives undefined instead of [''], so that the field is dropped below.
  const valuesIn = (text?: string) => (text ? text.split('、') : undefined)
  // `||` lets an empty time in the payload fall back to the query, while `??` lets a payload's ''
  // or false win for `visitSpecial` and `hasAudio`.
  const fields = {
    startTime: payload?.startTime || query.startTime,
    endTime: payload?.endTime || query.endTime,
    intentLevelAi: query.intentLevelAi,
    majorUserIds: Array.isArray(payload?.majorUserIds)
      ? payload.majorUserIds
      : valuesIn(query.majorUserIdsStr),
    visitSpecial: payload?.visitSpecial ?? query.visitSpecial,
    visitTimer: valuesIn(query.visitTimerStr)?.map(Number),
    hasAudio: payload?.hasAudio ?? (query.hasAudio === 'true' || query.hasAudio),
  }
  // Undefined fields must go: spread over the defaults in `setFormData` they would erase them, and
  // `loadPage` counts the keys to see whether a filter was given.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))
}

export function setFormData(tabId: number, sourceForm: FilterForm): FilterForm {
  const form = { ...cardListDefaultForm(), ...sourceForm }
  // Only the visits tab has range filters. The message is dropped here, so an invalid range from a
  // link is not reported at this point.
  return tabId === Tab.visits ? assignRangeAndCheck(form).form : form
}

/**
 * Turns the form's single values into the lists that are sent: a `dealStatuses` of '0' becomes
 * ['0'], and '' becomes an empty list instead of a list with an empty text.
 */
export const listParams = (form: FilterForm): FilterForm => ({
  ...form,
  portraitTypeIds: form.portraitTypeIds || [],
  portraitValueIds: form.portraitValueIds || [],
  dealStatuses: form.dealStatuses === '' ? [] : [form.dealStatuses],
})
