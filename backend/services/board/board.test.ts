/*
 * Checks that one visitor figure agrees wherever it is counted: in the card's answer, summed over
 * teams, summed over consultants and in the filtered customer list. visitors asks the card service
 * as a given user, while the expected numbers are worked out directly from the sample world. A
 * filter that only one side applies therefore shows up as a difference.
 */
import { expect, it } from 'vitest'
import { byStaff, byTeam, sum } from '#backend/records/board/figures'
import { visitRows } from '#backend/records/board/rows'
import { estateScope } from '#backend/records/board/scope'
import { customerFilter } from '#backend/records/filters'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { dayAt } from '#backend/world/time'
import customerCards from './customerCards'

const { ask, as } = backendOf(customerCards)
const [startTime, endTime] = [dayAt(-120, '00:00'), dayAt(-20, '23:59')]
const period = { fieldCode: 'last_event_time', fieldFormat: 5, values: [startTime, endTime] }
const highIntent = { fieldCode: 'intent_level', fieldFormat: 2, values: ['A', 'B'] }

async function visitors(conditions: object[], userId = '9002') {
  const body = {
    startTime,
    endTime,
    config: '{"dimension":"customer_num"}',
    customerParam: { tempCondition: { conditions } },
  }
  return (await ask('POST /quantum/data/visit/stat', body, as(userId))).data.visitNumberDTO.totalVisit
}

it('gives a card the same figure as its teams, its staff and the customer list', async () => {
  const scope = estateScope('1101', startTime, endTime)
  const rows = visitRows(scope, { dimension: 'customer_num' })
  const total = await visitors([period])
  // Guards against a hollow success: with no visitors at all, every comparison below would hold as
  // 0 equals 0.
  expect(total).toBeGreaterThan(20)
  // No team and no consultant can hold the customers of the public pool.
  const owned = rows.filter(row => row.userId).length
  for (const split of [byTeam, byStaff])
    expect(sum(split(scope, rows).map(one => one.rows.length))).toBe(owned)

  // The second round adds the intent levels A and B, so the figures must also agree when
  // conditions are combined.
  for (const conditions of [[period], [period, highIntent]])
    expect(await visitors(conditions)).toBe(scope.listed.filter(customerFilter('1101', conditions)).length)
})

it('counts only their own customers for consultants', async () => {
  const meets = customerFilter('1101', [period])
  // The expected count takes the customers of consultant 9013 that are valid and meet the period,
  // while the request itself names no consultant, only the user who asks.
  const own = world.customers
    .ofEstate('1101')
    .filter(one => one.consultantId === '9013' && one.valid && meets(one))
  expect(await visitors([period], '9013')).toBe(own.length)
})
