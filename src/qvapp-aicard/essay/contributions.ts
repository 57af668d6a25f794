/*
 * Turns speeches into editable drafts and drafts into the items of a commit. A draft starts with
 * one empty text and a standard list without null or empty entries.
 */
import { maxEssayLength, type CollectSpeech, type EssayCommitItem } from './api/essay'

export interface SpeechDraft {
  speech: CollectSpeech
  texts: string[]
}

export const toDraft = (speech: CollectSpeech): SpeechDraft => ({
  speech: { ...speech, standardEssayList: (speech.standardEssayList ?? []).filter(Boolean) },
  texts: [''],
})

export const hasText = ({ texts }: SpeechDraft) => texts.some(text => text.trim())
/**
 * Measures the trimmed text, the form that is sent: 500 characters between spaces still pass, 501
 * don't.
 */
export const isTooLong = (text: string) => text.trim().length > maxEssayLength

/** Every speech is sent, also one without text. */
export const toCommitItems = (drafts: SpeechDraft[]): EssayCommitItem[] =>
  drafts.map(({ speech, texts }) => {
    const essayList = texts.map(text => text.trim())
    return { ...speech, essayArr: essayList.map(essay => ({ essay, nums: essay.length })), essayList }
  })
