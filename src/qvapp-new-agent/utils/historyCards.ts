/*
 * Rebuilds the cards of a stored conversation turn from the turn record, its reply and its final
 * message. Candidates are collected from known places and given an event id, then restored as a
 * comment or a choice according to type. Restoring settles the status: a failed run turns
 * unfinished cards into errors. The first restored card per event id wins, and the result keeps
 * that order.
 */
import { firstPresent, firstText, isRecord, type LooseRecord } from '@/utils/looseFields'
import { cardTypes } from '../protocol'
import {
  cardFields,
  cardStatus,
  defaultCardAction,
  isCardType,
  withCardFields,
  withCardStatus,
  type AgentComponent,
} from './cards'
import { commentPublishErrorText, withCommentTarget } from './comment'

export interface HistoryTargets {
  targetEmployeeId?: string
  targetEmployeeName?: string
}

const cardLists = ['components', 'component_events', 'componentEvents']
const messageLists = [
  ...cardLists,
  'annotations.components',
  'annotations.employee_assistant_components',
  'metadata.components',
  'additional_kwargs.annotations.components',
  'content',
]
const idPrefixes: Record<string, string> = {
  [cardTypes.scopeSwitch]: 'history-employee-scope-switch',
  [cardTypes.comparison]: 'history-employee-comparison',
  [cardTypes.comment]: 'history-employee-comment',
}

/**
 * Descends into arrays and, for a record that is no card itself, into data, event and payload.
 * Anything under another key stays unfound, and a card's own fields are not searched for more
 * cards.
 */
export function findCards(value: unknown): AgentComponent[] {
  if (Array.isArray(value)) return value.flatMap(findCards)
  if (!isRecord(value)) return []
  return isCardType(value.component_type)
    ? [value as AgentComponent]
    : findCards([value.data, value.event, value.payload])
}

/**
 * Returns undefined for a comment without a draft, which makes historyCards drop it. The employee
 * id stored on the card beats the one from targets.
 */
function restoreComment(stored: AgentComponent, runFailed: boolean, targets: HistoryTargets) {
  const target = {
    target_employee_id: firstText(cardFields(stored), 'target_employee_id') || targets.targetEmployeeId || '',
  }
  const card = withCommentTarget(
    { ...withCardFields(stored, target), ...target },
    targets.targetEmployeeName ?? '',
  )
  if (!card.draft) return undefined
  const status = runFailed && cardStatus(card) !== 'completed' ? 'error' : cardStatus(card)
  const error = firstText(card.props, 'error_message', 'errorMessage') || commentPublishErrorText('')
  return withCardStatus(card, status, status === 'error' ? error : '')
}

/**
 * Unlike a comment, a cancelled choice keeps its status when the run failed.
 */
function restoreChoice(card: AgentComponent, runFailed: boolean) {
  const stored = cardStatus(card)
  const status = runFailed && stored !== 'completed' && stored !== 'cancelled' ? 'error' : stored
  return withCardStatus(card, status, card.errorMessage || firstText(cardFields(card), 'error_message'))
}

/** A turn's cards in their recorded state, with default actions so that pending ones can still be confirmed. */
export function historyCards(
  { turn, reply, final, turnId }: { turn: LooseRecord; reply: unknown; final: unknown; turnId: string },
  targets: HistoryTargets,
): AgentComponent[] {
  const statuses = [
    turn.status,
    turn.run_status,
    turn.runStatus,
    firstText(reply, 'status'),
    firstText(final, 'status'),
  ]
  const runFailed = statuses.some(status => /^(?:failed|fail|error|cancelled)$/i.test(status ?? ''))
  // Order matters, because the first card of an event id is kept. A reply identical to the final
  // message is skipped here, as messageLists already contains the paths of cardLists.
  const found = findCards([
    cardLists.map(path => firstPresent(turn, path)),
    reply === final ? [] : cardLists.map(path => firstPresent(reply, path)),
    messageLists.map(path => firstPresent(final, path)),
  ])
  const cards = new Map<string, AgentComponent>()
  found.forEach((stored, at) => {
    // Without a stored id, the position among the found cards keeps two cards of a turn apart: a
    // comment at position 2 of turn t7 becomes history-employee-comment-t7-2.
    const event_id =
      firstText(stored, 'event_id', 'eventId') || `${idPrefixes[stored.component_type]}-${turnId}-${at}`
    const restore = stored.component_type === cardTypes.comment ? restoreComment : restoreChoice
    const card = restore({ ...stored, event_id }, runFailed, targets)
    // A dropped card does not claim its id, so a later copy that has a draft can still take the
    // place.
    if (card && !cards.has(event_id))
      cards.set(event_id, { ...card, action: card.action ?? defaultCardAction(card) })
  })
  return [...cards.values()]
}
