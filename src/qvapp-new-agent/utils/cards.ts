/*
 * Reads and rewrites confirmable cards, whose fields may sit in `props`, in `data` or on the card
 * itself. `cardFields` merges the first two and `withCardFields` writes the merged fields back to
 * both, and the status change and the default action build on these. Each change returns a new
 * card and leaves the given one alone, so `replaceCard` can swap it into a new message list.
 */
import { firstList, firstText, recordOf, type LooseRecord } from '@/utils/looseFields'
import { cardTypes } from '../protocol'

const cardStatuses = ['pending_confirmation', 'submitting', 'completed', 'cancelled', 'error'] as const
export type CardStatus = (typeof cardStatuses)[number]

/** A confirmable card inside a reply. */
export interface AgentComponent {
  event_id: string
  component_type: string
  props?: LooseRecord
  data?: LooseRecord
  clientStatus?: CardStatus
  streamStatus?: string
  action?: { type: string; name: string; idempotency_key?: string; payload?: LooseRecord }
  requires_confirmation?: boolean
  errorMessage?: string
  [field: string]: any
}

/** What a card or a paused reply asks its host page to do. */
export interface ComponentAction {
  type: string
  component?: AgentComponent
  payload?: LooseRecord
  option?: LooseRecord
  options?: LooseRecord[]
  interrupt?: LooseRecord
  value?: unknown
}

const synonyms: Record<string, CardStatus> = {
  published: 'completed',
  confirmed: 'completed',
  success: 'completed',
  canceled: 'cancelled',
  failed: 'error',
}

export const isCardType = (type: unknown) => Object.values<unknown>(cardTypes).includes(type)

export function normalizeCardStatus(value: string): CardStatus {
  const status = value.toLowerCase()
  // "Published" becomes "completed" through the synonyms. Empty or unknown text becomes
  // "pending_confirmation", which leaves the card open.
  return cardStatuses.find(known => known === status) ?? synonyms[status] ?? 'pending_confirmation'
}

/**
 * `props` wins over `data`: a draft "a" in `data` and "b" in `props` gives "b", while fields found
 * only in `data` are kept.
 */
export const cardFields = (card: LooseRecord) => ({ ...recordOf(card.data), ...recordOf(card.props) })

/**
 * `clientStatus` comes first, so a status set on the page outranks the one that was sent with the
 * card.
 */
export const cardStatus = (card: LooseRecord) =>
  normalizeCardStatus(firstText(card, 'clientStatus', 'props.status', 'data.status', 'status'))

export const cardOptions = (card: AgentComponent) =>
  (firstList<LooseRecord>(card, 'props.scopes', 'data.scopes', 'action.payload.scopes') ?? []).filter(Boolean)

/** Writes fields into both `props` and `data`, as readers look at either. */
export function withCardFields(card: AgentComponent, fields: LooseRecord): AgentComponent {
  // One object serves as both `props` and `data` of the new card, so changing either in place
  // would change the other as well.
  const all = { ...cardFields(card), ...fields }
  return { ...card, props: all, data: all }
}

/**
 * Leaving out `error` clears an earlier message. A card in "error" still requires confirmation, so
 * it can be confirmed again.
 */
export const withCardStatus = (card: AgentComponent, status: CardStatus, error = ''): AgentComponent => ({
  ...withCardFields(card, { status, error_message: error }),
  clientStatus: status,
  errorMessage: error,
  requires_confirmation: status !== 'completed' && status !== 'cancelled',
})

export function defaultCardAction(card: AgentComponent): NonNullable<AgentComponent['action']> {
  const fields = cardFields(card)
  // Each confirmation of one card carries the same key, so a repeat can be told from a new action.
  const idempotency_key = card.event_id
  if (card.component_type === cardTypes.comment) {
    // The reply ids fall back to null because JSON keeps a null field but drops an undefined one.
    const payload = {
      target_employee_id: fields.target_employee_id ?? card.target_employee_id,
      target_employee_name: fields.target_employee_name ?? card.target_employee_name,
      draft: fields.draft,
      root_comment_id: fields.root_comment_id ?? null,
      reply_to_user_id: fields.reply_to_user_id ?? null,
    }
    return { type: 'confirm', name: 'confirm_employee_comment', idempotency_key, payload }
  }
  // Any type other than a comment or a scope switch gets the comparison action, so a further card
  // type would need its own case here.
  const [type, name] =
    card.component_type === cardTypes.scopeSwitch
      ? ['confirm_scope_switch', 'confirm_employee_assistant_scope_switch']
      : ['confirm_employee_comparison', 'confirm_employee_assistant_comparison']
  const payload = { target_text: firstText(fields, 'target_text', 'targetText'), scopes: cardOptions(card) }
  return { type, name, idempotency_key, payload }
}

/** Replaces one card; messages without it keep their identity, so they don't render again. */
export const replaceCard = <M extends { components: AgentComponent[] }>(
  messages: M[],
  eventId: string,
  change: (card: AgentComponent) => AgentComponent,
): M[] =>
  messages.map(message =>
    message.components.some(card => card.event_id === eventId)
      ? {
          ...message,
          components: message.components.map(card => (card.event_id === eventId ? change(card) : card)),
        }
      : message,
  )
