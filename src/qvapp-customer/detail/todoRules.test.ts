/*
 * Checks which single reminder firstPrompt picks, and how sopJump and isSopOver read the stage,
 * status and type of a guided review. The shared reminders differ only in their link code, so a
 * case shows what matters by the order of its list and the few fields it overrides. Where nothing
 * is to be prompted or continued, undefined is the expected result.
 */
import { expect, it } from 'vitest'
import type { CustomerTodo } from '@/api/customerApi'
import { firstPrompt, isSopOver, sopJump } from './todoRules'

/**
 * The status is the number 0 because most kinds are matched with ===; text "0" counts for
 * aivoice_no_level_two alone.
 */
const todo = (linkCode: string, more: Partial<CustomerTodo> = {}): CustomerTodo => ({
  id: linkCode,
  linkCode,
  title: '',
  status: 0,
  ...more,
})
const none = { linkCode: '', todoId: '', todoParams: '' }
const types = todo('aivoice_no_level_two')
const notes = todo('departure_follow_content_new')
const audio = todo('aivoice_visit_new')
/**
 * The record's id sits inside the JSON text. With params 'x' no id comes out, and firstPrompt
 * answers "nothing" instead of undefined.
 */
const form = todo('panke_cus_event_new', { params: '{"eventRecordId":"35"}' })

it.each<[name: string, hints: CustomerTodo[], kind: string | undefined]>([
  ['the kind of a contact before all others', [form, audio, notes, types], 'types'],
  [
    'a status that came as text, there only',
    [
      { ...notes, status: '0' },
      { ...types, status: '0' },
    ],
    'types',
  ],
  ['notes before a recording', [audio, notes], 'house-notes'],
  ['an open one behind a finished one', [{ ...audio, status: 1 }, audio], 'bind-audio'],
  ['an untyped contact behind a typed one', [{ ...types, status: 1 }, types, notes], 'types'],
  ['a form', [form], 'fill-form'],
  ['nothing else in the place of a form without a record', [{ ...form, params: 'x' }], 'nothing'],
  ['a kind without a status', [{ ...types, status: undefined }], undefined],
  ['no memo: guided reviews come first', [todo('memo_reminder')], undefined],
])('prompts for %s', (_, hints, kind) => {
  expect(firstPrompt(hints, none)?.kind).toBe(kind)
})

it('begins with the reminder that the page was opened for', () => {
  const entry = { linkCode: 'aivoice_no_level_two', todoId: '', todoParams: '{}' }
  expect(firstPrompt([types], entry)?.kind).toBe('entry-types')
  expect(firstPrompt([notes], { ...entry, todoParams: '' })?.kind).toBe('house-notes')
  expect(firstPrompt([notes], { ...entry, linkCode: 'memo_reminder' })?.kind).toBe('house-notes')
  // asksTypes false skips both the entry and the open types reminder, so notes win although they
  // stand second.
  expect(firstPrompt([types, notes], entry, { asksTypes: false })?.kind).toBe('house-notes')
})

const sop = { id: '38', visitId: '61' }
/**
 * Here id is the vorId, while the record address carries the review's own id, 38. The stage in the
 * address is 1 even for a review at stage 0.
 */
const splash = '/qvapp-beta/guest-reception-sop/splash?id=1&customerId=2&stage=1&sopId=38'
const record = '/qvapp-beta/guest-reception-sop/record?id=38&vorId=1'
// At stage 1 the type picks the page: 3 goes to splash, 4 to index.
it.each([
  [1, 1, 3, 'continue-reception', `${splash}&type=3&visitId=61`],
  [1, 1, 4, 'continue-reception', `${splash.replace('splash', 'index')}&type=4&visitId=61`],
  [2, 1, 3, 'continue-reception', record],
  [3, 2, 4, 'summary-finish', record],
  [0, 1, 4, 'research-customer', `${splash}&type=4&visitId=61`],
  [3, 3, 4, undefined, undefined],
])('a review at stage %i, status %i, type %i goes on by %s', (stage, status, type, kind, url) => {
  const jump = sopJump({ ...sop, stage, status, type }, { vorId: '1', customerId: '2' })
  expect([jump?.kind, jump?.url]).toEqual([kind, url])
})

it.each([
  [2, 1, 4, true],
  [2, 1, 3, false],
  [3, 3, 3, true],
  [3, 2, 3, false],
])('from the toolbar stage %i, status %i, type %i begins anew: %s', (stage, status, type, isOver) => {
  expect(isSopOver({ stage, status, type })).toBe(isOver)
})
