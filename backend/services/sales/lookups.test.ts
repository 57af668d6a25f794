// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import customerLists from './customerLists'
import lookups from './lookups'

const { ask, as } = backendOf(customerLists, lookups)
const manager = as('9035', '1102')

it.each<[string, object]>([
  ['customers', { intentLevel: [0], cusStatus: [31] }],
  ['clues', { sortType: 1, clueStage: 1 }],
])('shows with each consultant how many %s the filtered list has of theirs', async (kind, filter) => {
  const body = { queryMessage: filter }
  const tree = await ask('POST /vazaviv-crm/crm/customer-center/app/v2/consultant-tree', body, manager)
  const consultants = tree.data.flatMap((team: { children: object[] }) => team.children)
  const { id, serviceCusCount } = consultants.find((one: { name: string }) => one.name === '程野')
  const list =
    kind === 'clues'
      ? '/vazaviv-crm/estate-clue/v1/client-page'
      : '/vazaviv-crm/crm/customer-center/app/v1/manage'
  const query = { ...filter, cusStage: [1], saleIds: [id] }
  const { data } = await ask(`POST ${list}`, query, manager)
  expect(serviceCusCount).toBeGreaterThan(0)
  expect(serviceCusCount).toBe(data.totalRecords)
})
