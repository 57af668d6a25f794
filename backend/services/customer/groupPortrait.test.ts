// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import customers from './customers'
import groupPortrait from './groupPortrait'

const { ask, as } = backendOf(customers, groupPortrait)

// Runs once for each field code, comparing what the portrait counts with what the customer list
// finds.
it.each(['focus', 'follow_method'])(
  'finds those again whose %s a filtered portrait calls unknown',
  async fieldCode => {
    const again = { fieldCode: 'visit_status', values: ['2'] }
    const search = async (...conditions: object[]) =>
      (
        await ask(
          'POST /customer/customer/list',
          { groupId: '0', tempCondition: { groupIds: ['1'], conditions } },
          as('9002'),
        )
      ).data.total
    // Names the same group as the search does: the portrait turns its groupId 1 into the groupIds
    // that the search sends directly.
    const scope = { estateId: '1101', currentUserId: '9002', groupId: '1', unknownSwitch: true }
    const { data: card } = await ask(
      'POST /vor-ai/out/graph/card',
      { ...scope, tempCondition: { conditions: [again] }, fieldCode },
      as('9002'),
    )
    const unknown = card.contentBodyList.find(({ code }: { code: string }) => code === 'unknown')
    // Without this, two zeros would agree and prove nothing.
    expect(unknown.count).toBeGreaterThan(0)
    // With the switch on, the card's count includes the unknown ones, so it equals the plain
    // search.
    expect([card.count, unknown.count]).toEqual([
      await search(again),
      await search(again, { fieldCode, values: ['unknown'] }),
    ])
  },
)
