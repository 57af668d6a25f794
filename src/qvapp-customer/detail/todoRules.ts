/** Which reminder the page prompts for, and where a guided review goes on. */
import type { PankeSop } from '@/api/pankeApi'
import type { CustomerTodo, VorId } from '@/api/customerApi'
import { pageUrl } from '@/platform/pages'
import { todoParams } from '@/services/todo-link-strategy'

export interface TodoEntry {
  linkCode: string
  todoId: string
  todoParams: string
}

export type TodoPrompt =
  | { kind: 'entry-types' | 'types' | 'house-notes' | 'bind-audio'; todo: Partial<CustomerTodo> }
  | { kind: 'fill-form'; todo: CustomerTodo; eventRecordId: string }
  /** The first matching reminder cannot be shown, and nothing after it may take its place. */
  | { kind: 'nothing' }

/** The one most urgent reminder; undefined leaves room for guided reviews and memos. */
export function firstPrompt(
  hints: readonly CustomerTodo[],
  entry: TodoEntry,
  { asksTypes = true } = {},
): TodoPrompt | undefined {
  const open = (code: string) => hints.find(({ linkCode, status }) => linkCode === code && status === 0)
  const { linkCode, todoId, todoParams: params } = entry
  if (asksTypes && linkCode === 'aivoice_no_level_two' && (todoId || params))
    return { kind: 'entry-types', todo: { id: todoId, linkCode, status: 0, title: '', params } }

  const untyped = hints.find(
    ({ linkCode, status }) => linkCode === 'aivoice_no_level_two' && String(status ?? '') === '0',
  )
  if (asksTypes && untyped) return { kind: 'types', todo: untyped }
  const notes = open('departure_follow_content_new')
  if (notes) return { kind: 'house-notes', todo: notes }
  const unbound = open('aivoice_visit_new')
  if (unbound) return { kind: 'bind-audio', todo: unbound }
  const form = open('panke_cus_event_new')
  if (!form) return undefined
  const { eventRecordId } = todoParams(form)
  return eventRecordId ? { kind: 'fill-form', todo: form, eventRecordId } : { kind: 'nothing' }
}

export type SopPrompt = 'continue-reception' | 'summary-finish' | 'research-customer'

export const sopPages = {
  splash: '/qvapp-beta/guest-reception-sop/splash',
  index: '/qvapp-beta/guest-reception-sop/index',
  record: '/qvapp-beta/guest-reception-sop/record',
}

/** Where an unfinished guided review goes on; undefined: it is finished, a new one begins. */
export function sopJump(
  sop: Partial<PankeSop>,
  { vorId, customerId }: { vorId: VorId; customerId: string },
): { kind: SopPrompt; url: string } | undefined {
  const stage = Number(sop.stage ?? 0)
  if (stage === 3 && Number(sop.status) === 3) return undefined
  const record = pageUrl(sopPages.record, { id: sop.id, vorId })
  if (stage === 2) return { kind: 'continue-reception', url: record }
  if (stage === 3) return { kind: 'summary-finish', url: record }
  const { id: sopId, type, visitId } = sop
  const query = { id: vorId, customerId, stage: 1, sopId, type, visitId }
  const page = stage === 1 && Number(type) !== 3 ? sopPages.index : sopPages.splash
  return { kind: stage === 1 ? 'continue-reception' : 'research-customer', url: pageUrl(page, query) }
}

/** A finished review whose summary a manager has yet to confirm. */
export const isSummary = ({ stage, status }: Partial<PankeSop>) => Number(stage) === 3 && Number(status) === 2

/** The toolbar also starts a new review after one like this. */
export const isSopOver = ({ stage, status, type }: Partial<PankeSop>) =>
  (Number(stage) === 3 && Number(status) === 3 && Number(type) === 3) ||
  (Number(stage) === 2 && Number(type) === 4)
