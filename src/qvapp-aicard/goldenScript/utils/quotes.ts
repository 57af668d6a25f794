import type { GoldenQuote } from '../api/goldenQuotes'

export interface AvatarUser {
  userId: string
  name: string
  avatar: string
  gender?: number
}

export const authorOf = ({ userId, userName, userAvatarUrl }: GoldenQuote): AvatarUser[] => [
  { userId: userId ?? '', name: userName ?? '', avatar: userAvatarUrl ?? '' },
]

const weightOf = (unit: string) => (/[\u4e00-\u9fa5\u3000-\u303f\uff00-\uffef]/.test(unit) ? 2 : 1)

/** Shortens a text to the given lines, where a full-width character weighs 2. */
export function shortenByWeight(text: string, maxLines = 3, maxCharsPerLine = 20) {
  const budget = maxLines * maxCharsPerLine * 2 - 12
  let weight = 0
  let kept = 0
  for (const unit of text.split('')) {
    weight += weightOf(unit)
    if (weight + 6 <= budget) kept++
  }
  return weight <= budget ? text : `${text.slice(0, kept)}...`
}

/** Whether a list has only grown by paging. */
export const hasOnlyGrown = (before: string[], after: string[]) =>
  before.length > 0 && after.length > before.length && before.every((id, index) => id === after[index])
