/*
 * Builds records from a form state and checks which agent, report and customer a draft or a submit
 * sends. The states come from `newVisitState` and `applyDetail`, as for a stored visit that is
 * opened again.
 */
import { expect, it } from 'vitest'
import { buildVisitRecord, draftRecord, submitRecord } from './visitRecord'
import { applyDetail, newVisitState } from './visitState'

const phone = '13900000001'
const agent = { agentId: '3', agentName: '经纪人', agentPhone: '13900000003', agentChannel: '中介' }
const noAgent = { agentId: '', agentName: '', agentPhone: '', agentChannel: '' }
/**
 * Undefined stands for a member that is not sent at all, unlike the empty strings of `noAgent`,
 * which are sent.
 */
const keptAgent = { agentId: undefined, agentName: undefined, repId: undefined }

it.each([
  ['a draft', { repId: '7' }, draftRecord, { ...keptAgent, tempRepId: '7' }],
  ['a draft whose report is over', {}, draftRecord, { ...keptAgent, tempRepId: undefined }],
  ['a draft of a natural visit', { isNatural: '1' }, draftRecord, { ...noAgent, repId: '', tempRepId: '' }],
  [
    'a draft with a masked number',
    { phone: '139****0001', repId: '7' },
    draftRecord,
    { ...agent, repId: '7' },
  ],
  ['a submit of a natural visit', { isNatural: '1' }, submitRecord, { ...noAgent, repId: '' }],
])('%s says which agent report a stored draft has', (_, query, toSend, expected) => {
  const state = newVisitState({ pageType: 'edit', visitId: '5', phone, ...query })
  applyDetail(state, agent)
  const sent = toSend(buildVisitRecord(state, [], {}), state.options)
  // `toMatchObject` wants an expected member to exist even if it is undefined, so the members that
  // a draft deletes are filled in first.
  expect({ ...keptAgent, tempRepId: undefined, ...sent }).toMatchObject(expected)
})

it('stores the visit with the customer whom the desk has picked for a masked number', () => {
  const state = newVisitState({ pageType: 'create', phone: '139****0001', repId: '7', oppId: '9' })
  const record = buildVisitRecord(state, [], {})
  expect([draftRecord, submitRecord].map(toSend => toSend(record, state.options).oppId)).toEqual(['9', '9'])
})
