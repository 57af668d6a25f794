/*
 * Checks which prompt the reception console opens, with two tables of cases for the pure functions
 * autoOpening and bigButtonOpening. Both tables draw on the small objects at the top, which no
 * case changes. The first table lays each row over one set of default facts, so a row names just
 * what differs; the second passes its columns on as arguments.
 */
import { expect, it } from 'vitest'
import { autoOpening, bigButtonOpening, type ConsoleFacts, type Opening } from './prompts'

const matched = { id: '8', mateVisitId: '6' }
/**
 * The string '0' is truthy, so these rows differ from the matched ones through isWaitingForMatch,
 * not through the check for an empty id.
 */
const unmatched = { id: '8', mateVisitId: '0' }
const desk = { visitSource: 1 }
const own = { visitSource: 2 }
/**
 * Source 1 stays in place here, so the row with an arrival shows that the manual check comes
 * first: the arrival rule behind it would give undefined.
 */
const manual = { audioModel: 3, recordEnableMode: 2, visitSource: 1 }
const mine = { hasReception: true, hasMyself: true }

it.each<[string, Partial<ConsoleFacts>, Opening | undefined]>([
  ['idle', {}, undefined],
  ['running, desk orders', { current: matched }, 'finish'],
  ['running, but a customer has arrived', { current: matched, hasArrival: true }, undefined],
  ['something has opened before', { current: matched, isAutoMsgConfirm: false }, undefined],
  ['manual end mode', { current: matched, config: manual, hasArrival: true }, 'manualEnd'],
  ['own orders, matched', { current: matched, config: own }, 'finish'],
  ['own orders, unmatched', { current: unmatched, config: own }, 'endPrompt'],
  ['unknown source, unmatched', { current: unmatched, config: { visitSource: 4 } }, undefined],
  ['for a customer, idle', { customerCheck: {} }, 'startPrompt'],
  ['for a customer of a colleague', { customerCheck: { hasReception: true } }, 'startPrompt'],
  ['for a customer, busy', { current: matched, customerCheck: { hasReceptionOther: true } }, 'switchPrompt'],
  ['for the customer being received', { current: matched, customerCheck: mine }, 'finish'],
  ['the same in manual end mode', { current: matched, customerCheck: mine, config: manual }, 'manualEnd'],
  ['for a customer, asked before', { customerCheck: {}, isAutoMsgConfirm: false }, undefined],
])('opens by itself: %s', (_, facts, opening) => {
  // The spread comes last so that a row can override the defaults, as the rows with
  // isAutoMsgConfirm false do.
  expect(autoOpening({ isAutoMsgConfirm: true, hasArrival: false, config: desk, ...facts })).toBe(opening)
})

it.each([
  [undefined, undefined, desk, 'start'],
  [undefined, matched, desk, 'finish'],
  [undefined, matched, manual, 'manualEnd'],
  ['switchPrompt', matched, desk, 'finish'],
  ['startPrompt', matched, desk, 'finish'],
  ['switchPrompt', undefined, desk, 'switchPrompt'],
  ['startPrompt', undefined, desk, 'startPrompt'],
  [undefined, unmatched, own, 'endPrompt'],
  [undefined, matched, own, 'finish'],
  ['switchPrompt', unmatched, own, 'endPrompt'],
] as const)('the big button with %s pending and %o running', (pending, current, config, opening) => {
  expect(bigButtonOpening(pending, current, config)).toBe(opening)
})
