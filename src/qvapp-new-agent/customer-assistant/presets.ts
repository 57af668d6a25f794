/*
 * Turns two loosely shaped lists into preset questions without duplicates. When there are
 * questions, each looks for the first prompt with its label, and prompts that match none are left
 * out; otherwise the prompts stand alone.
 */
import { firstText } from '@/utils/looseFields'
import type { PresetQuestion } from '../chat/message'

/**
 * The order is the priority: the first field with text wins.
 */
const labelFields = ['alias', 'title', 'name', 'context', 'prompt', 'content']
const textFields = [
  'message',
  'systemPrompt',
  'system_prompt',
  'description',
  'customerDescription',
  'customer_description',
  'context',
  'prompt',
  'content',
  'alias',
  'title',
  'name',
]
const read = (entry: unknown, fields: string[]) =>
  typeof entry === 'string' ? entry.trim() : firstText(entry, ...fields)
const labelOf = (entry: unknown) => read(entry, labelFields)
const idOf = (entry: unknown) => firstText(entry, 'promptId', 'id')

/** A question shows its own label and sends the text of the prompt with that label. */
export function mergePresetQuestions(
  questions?: unknown[] | null,
  prompts?: unknown[] | null,
): PresetQuestion[] {
  // The check for an empty label keeps an unlabelled question from pairing with an unlabelled
  // prompt.
  const pairs = questions?.length
    ? questions.map(question => [
        question,
        prompts?.find(prompt => labelOf(prompt) && labelOf(prompt) === labelOf(question)),
      ])
    : (prompts ?? []).map(prompt => [undefined, prompt])
  const presets: PresetQuestion[] = []
  for (const [question, prompt] of pairs) {
    // The prompt's text comes first. A plain string question without a prompt sends itself.
    const text = read(prompt, textFields) || read(question, textFields)
    const label = labelOf(question) || labelOf(prompt) || text
    if (!text || presets.some(taken => taken.label === label && taken.text === text)) continue
    // The fallback id counts the presets taken so far, so skipped entries leave no gap.
    presets.push({ id: idOf(prompt) || idOf(question) || `preset_${presets.length}`, label, text })
  }
  return presets
}
