import { literal } from './highlight'

interface Sentence {
  text: string
  textType?: number
}
interface TranscriptSearch {
  keyword?: string | string[]
  textIndexList?: number[]
}

/** `position`: where `text` stands in the sentence. */
export interface Match {
  textIndex: number
  position: number
  text: string
}

/** Files and pictures of a chat have no words to search. */
export const isSilent = ({ textType }: Sentence) => textType === 2 || textType === 4

export const keywordsOf = ({ keyword }: TranscriptSearch) => [keyword ?? []].flat().filter(Boolean)

export const isSearch = ({ keyword }: TranscriptSearch) =>
  Array.isArray(keyword) || (keyword !== undefined && keyword !== '')

/** Ordered by sentence, then by keyword, then by place. Keywords are plain text, whatever their letter case. */
export function findMatches(texts: readonly Sentence[], request: TranscriptSearch, isChat = false): Match[] {
  if (!isSearch(request)) return []
  if (request.textIndexList?.length)
    return request.textIndexList.flatMap(textIndex =>
      texts[textIndex] ? [{ textIndex, position: 0, text: texts[textIndex].text }] : [],
    )
  // Without letters that have a case the search is ten times faster when it does not ask for one.
  const hasCase = (word: string) => word.toLowerCase() !== word.toUpperCase()
  const patterns = keywordsOf(request).map(word => new RegExp(literal(word), hasCase(word) ? 'gi' : 'g'))
  const matches: Match[] = []
  texts.forEach((item, textIndex) => {
    if (!item.text || (isChat && isSilent(item))) return
    for (const pattern of patterns)
      for (let hit; (hit = pattern.exec(item.text));)
        matches.push({ textIndex, position: hit.index, text: hit[0] })
  })
  return matches
}

export interface Range {
  start: number
  end: number
}

/** A run grows to take in the tapped sentence; a tap inside it clears it. */
export function tapInRange(range: Range | undefined, index: number): Range | undefined {
  if (!range) return { start: index, end: index }
  if (index >= range.start && index <= range.end) return undefined
  return { start: Math.min(range.start, index), end: Math.max(range.end, index) }
}
