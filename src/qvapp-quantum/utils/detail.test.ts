/*
 * Checks the drill-down helpers and the normalising of card settings on small literal inputs. Only
 * the column request is mocked; the jump parsing, the state changes and the id lookups run as they
 * are.
 */
import { expect, it, vi } from 'vitest'
import { normalizeCommunicationConfig } from './condition'
import {
  formatPeriodLabel,
  loadColumnPage,
  resolveDrillUserIds,
  singleTimeConditionField,
  syncTimeCondition,
} from './detail'
import { normalizeFollowCardConfig } from './follow'
import { staffJumpParams } from './staffJump'

/**
 * `vi.mock` is moved above the imports, so its factory can only use a variable that `vi.hoisted`
 * has created by then.
 */
const getDealTimeApi = vi.hoisted(() => vi.fn())
vi.mock('../api/quantumApi', () => ({ quantumApi: { getDealTimeApi } }))

it('reads a staff-centre jump only when it is valid', () => {
  const query = {
    staffMetricCode: 'deal_count',
    staffUserId: ' 42 ',
    staffPeriod: 'last_30_days',
    staffCutoffTime: '2024-03-31 10:00',
  }
  // Thirty days count both ends: 29 days before 31 March is 2 March. The spaces around the user id
  // are trimmed.
  expect(staffJumpParams(query)).toMatchObject({
    timeParams: { dateType: '0', startTime: '2024-03-02 00:00:00', endTime: '2024-03-31 23:59:59' },
    requestParams: { userListIds: ['42'] },
  })
  // Each entry spoils one field of a valid query. `constructor` matters because plain objects
  // inherit that name, so a bare property lookup would find something for it.
  for (const wrong of [
    { staffUserId: '0012' },
    { staffUserId: '12a' },
    { staffPeriod: 'WEEK' },
    { staffMetricCode: 'constructor' },
  ])
    expect(staffJumpParams({ ...query, ...wrong })).toBeNull()
})

it('keeps the highlighted period when columns come in on the left, and the columns after a failure', async () => {
  const column = (startTime: string) => ({ startTime, endTime: startTime })
  const state = {
    left: { hasMore: true, offset: 1 },
    right: { hasMore: true, offset: 0 },
    content: [column('c')],
  }
  getDealTimeApi.mockResolvedValueOnce({
    data: { content: [column('a'), column('b')], hasMore: false, offset: 3 },
  })
  // Two columns arrive in front of "c", so the highlight moves from index 0 to 2.
  expect((await loadColumnPage('getDealTimeApi', {}, 'more', 'left', state, 0))?.lightIndex).toBe(2)
  // This call uses the same `state` as the one before. An answer without data must return before
  // anything is written, even in `init` mode, which would otherwise drop the old columns.
  getDealTimeApi.mockResolvedValueOnce({ data: null })
  expect(await loadColumnPage('getDealTimeApi', {}, 'init', 'left', state)).toBeUndefined()
  expect([state.content.map(one => one.startTime), state.left]).toEqual([
    ['a', 'b', 'c'],
    { hasMore: false, offset: 3 },
  ])
  expect(formatPeriodLabel('2024-05-06 00:00:00', '2024-05-12 23:59:59', '1')).toBe('5/6-5/12')
})

it('finds a lone time condition under either spelling, but syncs only `fieldCode`', () => {
  const filter = { tempCondition: { conditions: [{ filedCode: 'follow_time', values: ['old'] }] } }
  expect(singleTimeConditionField(filter.tempCondition)).toBe('follow_time')
  syncTimeCondition(filter, { dateType: '0', timeType: 'follow_time', startTime: 'a', endTime: 'b' })
  expect(filter.tempCondition.conditions[0].values).toEqual(['old'])
})

it('resolves the consultants behind the total, a team and a staff row', () => {
  // Ids come as numbers and as strings, and user 1 is listed twice in team 7. The lookup has to
  // compare them as text and merge the repeats.
  const authorizedConsultants = [
    { userId: 1, teamId: 7 },
    { userId: '2', teamId: '7' },
    { userId: '1', teamId: 7 },
    { userId: 3, teamId: 8 },
  ]
  const all = { authorizedConsultants, oldConsultantUserIds: ['9'] }
  expect(resolveDrillUserIds(all)).toEqual(['9'])
  expect(resolveDrillUserIds({ ...all, cardParams: { teamObj: { teamId: 7 } } })).toEqual(['1', '2'])
  expect(resolveDrillUserIds({ ...all, curClickType: 1, cardParams: { userId: 3 } })).toEqual(['3'])
})

// `toMatchObject` checks only the fields named in each row. The text `[1]` parses to an array,
// which counts as no settings and gives the defaults, while an explicit null for `followTypes`
// gives an empty list.
it.each([
  [normalizeFollowCardConfig, '[1]', { dimension: 'follow_times', wechatStatusTypes: ['added', 'notAdded'] }],
  [normalizeFollowCardConfig, '{"followTypes":null}', { followTypes: [] }],
  [
    normalizeFollowCardConfig,
    '{"followTypes":["sms","sms","fax","phone"]}',
    { followTypes: ['sms', 'phone'] },
  ],
  [
    normalizeCommunicationConfig,
    '{"dimension":"customer","rule":"main_sale","modelId":4}',
    { rule: 'belong_sale', modelId: 4 },
  ],
  [
    normalizeCommunicationConfig,
    '{"visitTypes":["second","special"]}',
    { visitTypes: ['second'], label: 'variance' },
  ],
])('normalises card settings (%#)', (normalize, text, expected) =>
  expect(normalize(text)).toMatchObject(expected),
)
