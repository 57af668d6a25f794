/**
 * Names the customer stages of the search and splits phone numbers around the keyword that was
 * typed.
 */
export const stageSections = [
  { key: 'clues', cusStage: 3, title: '待分配' },
  { key: 'clientele', cusStage: 1, title: '跟进中' },
  { key: 'commUser', cusStage: 0, title: '公客池' },
  { key: 'dustbinUser', cusStage: 2, title: '垃圾箱' },
] as const

export type StageKey = (typeof stageSections)[number]['key']

/** The numbers split around the keyword, with the matching number first. */
export function tidySearchData(phone: string | string[] | null | undefined, keyword: string) {
  // One number and a list are treated alike, and a missing number becomes an empty text.
  const numbers = [phone].flat().map(number => String(number ?? ''))
  const found = numbers.findIndex(number => number.includes(keyword))
  if (found < 0) return { pre: '', act: '', pos: numbers.join(',') }
  const start = numbers[found].indexOf(keyword)
  // For '111' and '2345' with the keyword '34', `pre` is '2', `act` is '34' and `pos` is '5,111'.
  const rest = [numbers[found].slice(start + keyword.length), ...numbers.filter((_, at) => at !== found)]
  return { pre: numbers[found].slice(0, start), act: keyword, pos: rest.join(',') }
}
