import type { ChatOptionValue, PromptChoice, PromptOption, RecommendPrompt } from '@/api/aiAgentApi'
import { sameId } from '@/utils/ids'
import { createMessage, type AssistantChatMessage } from './messages'

export type OpenedOption = PromptOption & { promptIndex?: number; activeOptions?: Partial<ChatOptionValue> }
export interface ConfirmedOption {
  promptIndex: number
  variable: string
  values: PromptChoice[]
}

const showNum = 4

/** Prompts by group name. A prompt without a group is a group of its own. */
export function getPromotsList(prompts?: RecommendPrompt[] | null) {
  const groups = new Map<string, RecommendPrompt[]>()
  for (const prompt of prompts ?? []) {
    const name = prompt?.group || prompt?.alias
    if (name) groups.set(name, [...(groups.get(name) ?? []), prompt])
  }
  return groups
}

export const guideCard = (prompts: RecommendPrompt[]) =>
  createMessage(2, '', {
    type: 'guide',
    sentenceId: Date.now() + 1,
    list: prompts.slice(0, showNum),
    tempList: prompts,
    showC: prompts.length > showNum,
  })

/** Shows the next prompts of the card's group, wrapping around. */
export function getRandomList(card: AssistantChatMessage) {
  const { list = [], tempList = [] } = card
  const next = tempList.indexOf(list.at(-1)!) + 1
  card.list = [...tempList, ...tempList].slice(next, next + list.length)
}

/** The chosen value's name, or the option's own label. */
export function getLabel(option: PromptOption, chatOptions: (ChatOptionValue | undefined)[]) {
  const chosen = chatOptions.find(choice => choice?.option === option.variable)?.values?.[0]
  return option.values?.find(choice => sameId(choice?.value, chosen))?.name || option.label
}

/** Only filled places are sent, so a list from the server may have lost its gaps. This restores them. */
export function placeOptions(choices: (ChatOptionValue | undefined)[], options: PromptOption[]) {
  const filled = choices.filter((choice): choice is ChatOptionValue => Boolean(choice))
  const unknown = filled.filter(choice => !options.some(({ variable }) => variable === choice.option))
  return [...options.map(({ variable }) => filled.find(choice => choice.option === variable)), ...unknown]
}
