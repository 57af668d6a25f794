// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import clues from './clues'
import customerLists from './customerLists'
import lookups from './lookups'

const { ask, as } = backendOf(clues, customerLists, lookups)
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

it('finds clues by an option that was chosen on their form', async () => {
  const list = 'POST /vazaviv-crm/estate-clue/v1/client-page'
  const idsOf = async (query: object) =>
    (await ask(list, query, manager)).data.data.map((row: { estateClueId: string }) => row.estateClueId)
  const [estateClueId] = await idsOf({})
  const dynamicFields = [{ colName: 'budget', fieldValue: '200-260万,320-360万' }]
  await ask('POST /vazaviv-crm/estate-clue/v1/clue-form-save', { estateClueId, dynamicFields }, manager)
  expect(await idsOf({ filtCusFields: ['budget', 'budget:320-360万'] })).toEqual([estateClueId])
})
