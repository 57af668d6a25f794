/*
 * Asks three services for their sample record of a scene and feeds its ids to resultOf, expecting
 * a Markdown heading. The third column names the field in which that service returns the record's
 * id.
 */
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { resultOf } from '#backend/records/templates/results'
import checks from './checks'

const { ask, as } = backendOf(checks)

it.each([
  ['customer-overview', '/customer/customer', 'vorId'],
  ['follow-summary', '/follow/bff/followups/customer:list', 'lastFollowId'],
  ['note-summary', '/vorane-audio/app/note', 'id'],
])('offers a sample record of %s that yields a result', async (sceneCode, service, idField) => {
  const { data } = await ask(`POST ${service}/template-validate-one`, { sceneCode }, as('9002'))
  expect(resultOf({ sceneCode }, { bizId: data[idField], vorId: data.vorId })).toContain('##')
})
