import type { TranscriptSentence } from '@/api/audioApi'

type Span = Pick<TranscriptSentence, 'beginTime' | 'endTime'>

/** The index of the first sentence that passes a test which, once true, stays true along the list. */
function firstIndex(sentences: readonly Span[], passes: (sentence: Span) => boolean) {
  let [low, high] = [0, sentences.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (passes(sentences[middle])) high = middle
    else low = middle + 1
  }
  return low
}

/** -1 between two sentences. */
export function sentenceAt(sentences: readonly Span[], position: number) {
  const index = firstIndex(sentences, ({ endTime }) => endTime >= position)
  return sentences[index]?.beginTime <= position ? index : -1
}

/** The sentence that begins at this time, else the next one. */
export const sentenceFrom = (sentences: readonly Span[], time: number) =>
  Math.min(
    firstIndex(sentences, ({ beginTime }) => beginTime >= time),
    sentences.length - 1,
  )

/** Where a released slider lands: on the sentence after the one that begins nearest to the target. */
export function sliderLanding(sentences: readonly Span[], target: number) {
  if (!sentences.length) return Math.floor(target)
  const later = sentenceFrom(sentences, target)
  const distance = (index: number) => Math.abs(sentences[index].beginTime - target)
  const nearest = later > 0 && distance(later - 1) < distance(later) ? later - 1 : later
  return sentences[Math.min(nearest + 1, sentences.length - 1)].beginTime
}

export function getUserName(role: number | undefined, owner = '') {
  if (role === -1) return owner
  return role! < 0 ? `其他销售（${role}）` : `客户${role ?? ''}`
}
