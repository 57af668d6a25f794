/** The prompt words of a speech item, for the views that show and edit them. */
import {
  fetchRuleMap,
  type HasLabel,
  type RuleMap,
  type RuleMapEntry,
  type VoiceApiPrefix,
} from '@/api/speechModelApi'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'

export interface SpeechItemRef {
  speechId: string
  /** Absent or empty: nobody knows yet which of the two sets has the words. */
  hasLabel?: HasLabel | ''
  voiceApiPrefix?: VoiceApiPrefix
}
declare module '@/platform/events' {
  interface Events {
    /** Shows the prompt words of a speech item, on the page that lies on top. */
    openpop: SpeechItemRef
    /** Prompt words of that line were saved. */
    reflashRule: Omit<SpeechItemRef, 'speechId'>
    hidepagecomponent: undefined
  }
}

export type ListName = 'positiveRuleMapList' | 'negativeRuleMapList'
export interface RuleWords extends Record<ListName, RuleMapEntry[]> {
  hasLabel: HasLabel
  algorithm: string
}

export const hasWords = (words?: RuleWords) =>
  Boolean(words && words.positiveRuleMapList.length + words.negativeRuleMapList.length)

const wordsOf = (hasLabel: HasLabel, map: RuleMap): RuleWords => ({
  hasLabel,
  algorithm: map.algorithm ?? '',
  positiveRuleMapList: listOf(map.positiveRuleMapList),
  negativeRuleMapList: listOf(map.negativeRuleMapList),
})

/** Of two sets the one with words; with words in both, the second. Nothing when neither came. */
export async function readRuleWords({ speechId, hasLabel, voiceApiPrefix }: SpeechItemRef) {
  const sets: HasLabel[] = hasLabel === 0 || hasLabel === 1 ? [hasLabel] : [0, 1]
  const found: RuleWords[] = []
  const answers = await Promise.allSettled(
    sets.map(set => fetchRuleMap({ speechId, hasLabel: set }, voiceApiPrefix)),
  )
  answers.forEach((answer, index) => {
    if (answer.status === 'rejected') return reportError('prompt words', answer.reason)
    const { data } = answer.value
    if (data?.positiveRuleMapList || data?.negativeRuleMapList) found.push(wordsOf(sets[index], data))
  })
  return found.findLast(hasWords) ?? found.at(-1)
}
