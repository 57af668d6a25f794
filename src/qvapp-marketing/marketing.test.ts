/*
 * Covers the rules of the marketing pages: how a filter is built from handed-over parameters,
 * route and choices and then becomes a request, how figures and periods are worded, and how
 * recommendations and customer details are prepared. Most cases call the functions directly; one
 * mounts the filter bar to tap through it. In the filter cases firstFilter makes the state, which
 * buildFilterRequest turns into request fields and filterIds into tabs, so both are checked
 * against the same state.
 */
import dayjs from 'dayjs'
import { describe, expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import Conditions from '@/qvapp-vrz/components/conditions/index.vue'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { loadCounts } from './marketingPages/customer/counts'
import { followTotals, profileGroups } from './marketingPages/customerDetails/reportTexts'
import { buildFilterRequest, filterIds, firstFilter } from './marketingPages/customerList/filter'
import { recommendProblem, submittedPhone } from './marketingPages/customerRecommend/recommendForm'
import {
  buildSearchParams,
  figureText,
  periodAt,
  repStatFigures,
  statusFilters,
  teamFigureIds,
  teamParams,
} from './util/agentStat'
import { openFiltered, openReallocation, takeSearchParams } from './util/links'
import { useBatchChoice } from './util/useBatchChoice'

/**
 * vi.mock is moved above the imports, so the function it uses has to be created by vi.hoisted to
 * exist by then.
 */
const openPage = vi.hoisted(() => vi.fn(async () => ({ ok: true })))
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), openPage }))

describe('the customer list filter', () => {
  it('turns a tapped figure into preset tabs and request fields', () => {
    // Last month seen from March 31 is the whole of February, although February has no 31st.
    // Source 2 takes the children of b and leaves out s1.
    const handed = buildSearchParams({
      period: periodAt(4, dayjs('2025-03-31')),
      statuses: statusFilters.deal,
      sourceType: 2,
      recommenders: {
        list: [
          { id: 's', children: [{ id: 's1' }] },
          { id: 'b', children: [{ id: 'b1' }] },
        ],
      },
      repAgentIds: ['7'],
    })
    const first = firstFilter(0, {}, handed)
    expect(buildFilterRequest(0, first, { b1: { sourceType: 2, oldId: '54' } })).toMatchObject({
      timeType: 11,
      startTime: '2025-02-01 00:00:00',
      endTime: '2025-02-28 23:59:59',
      repShowStatus: [4, 5, 6, 7],
      reportAgents: [{ sourceType: 2, agentId: '54' }],
      followAgentIdList: ['7'],
      sort: 11,
    })
    // The same state has to show as chosen in the tabs, with the statuses as strings where the
    // request has numbers.
    expect(filterIds(0, first, {}).map(tab => tab.defaultValue)).toMatchObject([
      [11],
      { selectId: ['4', '5', '6', '7'] },
      ['7'],
      ['b1'],
      { timeData: { timeId: 'timeC01' } },
    ])
  })

  // With an empty map, 54 is sent as it stands, under the source given as the last argument. The
  // handed-over agent 7 wins over the 54 of the route.
  it('keeps a handed-over broker whom the recommender map lacks', () => {
    const request = buildFilterRequest(
      2,
      firstFilter(2, { repAgentIds: '54' }, { reportAgents: ['54'], repAgentIds: ['7'] }),
      {},
      2,
    )
    expect(request).toMatchObject({
      reportAgents: [{ sourceType: 2, agentId: '54' }],
      subordinateAgentIdList: ['7'],
    })
    expect(request).not.toHaveProperty('timeType')
  })

  it('ticks a handed-over broker among the recommenders', () => {
    // The broker is looked up by source and oldId together. The key 54 belongs to somebody else,
    // and s1 has the right oldId but source 1, so b1 is the match; the request then turns it back
    // into 54.
    const map = {
      54: { sourceType: 2, oldId: 7 },
      s1: { sourceType: 1, oldId: 54 },
      b1: { sourceType: 2, oldId: 54 },
    }
    const first = firstFilter(2, {}, { reportAgents: ['54'], sourceType: 2 }, map)
    expect(first.reportAgents).toEqual(['b1'])
    expect(buildFilterRequest(2, first, map, 2)).toMatchObject({
      reportAgents: [{ sourceType: 2, agentId: 54 }],
    })
  })

  // List 1 ignores the agents of the route but still takes its customer types, which become
  // numbers.
  it.each([
    [0, ['1', '2']],
    [1, []],
  ])('takes the route’s ids only for the whole team: list %i', (list, repAgentIds) => {
    const first = firstFilter(list, { repAgentIds: '1,2', customerTypes: '1' }, {})
    expect(buildFilterRequest(list, first, {})).toMatchObject({ repAgentIds, customerTypes: [1] })
  })

  it.each([
    [0, '跟进自渠'],
    [2, '下线'],
  ])('chooses the people in the groups of a team: list %i', async (list, cell) => {
    answerWith({})
    // The person sits two levels down. Choosing everybody must yield the person's id 7, not those
    // of the team or the group.
    const group = { id: 'g', name: '一组', children: [{ id: '7', name: '陆远' }] }
    const team = { list: [{ id: 't', name: '渠道部', children: [group] }] }
    const onChangeConditions = vi.fn()
    const tabs = filterIds(list, firstFilter(list, {}, {}), { team })
    const { tap } = mount(Conditions, { tabs, onChangeConditions })
    for (const text of [cell, '全部', '确定']) await tap(text)
    vi.restoreAllMocks()
    expect(onChangeConditions.mock.calls).toMatchObject([[{ data: { repAgentIds: ['7'] } }]])
  })
})

// The overview answers without a count under a known name, so each list is asked for its total.
// List 2 has 0, which must stay a count and not be treated as missing.
it('counts the lists themselves when the overview has other names for its counts', async () => {
  const totals: Record<string, number> = { 1: 12, 2: 0 }
  answerWith({
    'rep-view': { totalCustomers: 12 },
    'rep-page': ({ queryType }: { queryType: number }) => ({ data: [], totalRecords: totals[queryType] }),
  })
  expect(await loadCounts([1, 2])).toEqual({ 1: 12, 2: 0 })
  vi.restoreAllMocks()
})

// One row is already ticked when "all" is tapped. That selects the rest without doubling it; a
// second tap, with everything chosen, clears the choice.
it('chooses every loaded row, then none', () => {
  const batch = useBatchChoice(() => [1, 2])
  batch.toggle(1)
  batch.changeAction({ type: 'all' })
  expect(batch.selectIds).toEqual([1, 2])
  batch.changeAction({ type: 'all' })
  expect(batch.selectIds).toEqual([])
})

// A filter left over from a failed opening would be picked up by the next list that opens.
it('leaves no filter behind when the customer list does not open', async () => {
  openPage.mockResolvedValueOnce({ ok: false })
  await openFiltered('customerList', {}, { sourceType: 1 })
  expect(takeSearchParams()).toEqual({})
})

// The two calls made together open one page. The third, made after they are done, opens another,
// which shows that the lock is released again.
it('opens one reallocation page for a double tap', async () => {
  openPage.mockClear()
  await Promise.all([openReallocation('select', ['7']), openReallocation('select', ['7'])])
  await openReallocation('select', ['7'])
  expect(openPage).toHaveBeenCalledTimes(2)
})

describe('statistics', () => {
  // Weeks start on Monday: Sunday, March 30 still belongs to the week of March 24, and a Monday
  // starts its own. The month before January lies in the previous year.
  it.each([
    [2, '2025-03-30', '2025-03-24', '本周'],
    [2, '2025-03-24', '2025-03-24', '本周'],
    [4, '2025-01-01', '2024-12-01', '上月'],
  ])('chip %i on %s starts on %s', (index, today, start, label) =>
    expect(periodAt(index, dayjs(today)).data).toMatchObject({
      startTime: dayjs(start).valueOf(),
      label,
      period: index,
    }),
  )

  // Rates are fractions, rounded to whole percents with halves going up: 12.5 becomes 13. A
  // missing rate shows as 0%.
  it.each([
    [0.125, '13%'],
    [0.4567, '46%'],
    [undefined, '0%'],
  ])('shows the rate %s as %s', (visitPercent, text) =>
    expect(figureText(repStatFigures[2], { visitPercent })).toBe(text),
  )

  const team = { channelTeamId: '2', parentId: '0', agents: [{ agentId: 'a' }] }
  // A commissioner gets the agents of the third argument; the other two roles get those of the
  // team itself.
  it.each([
    ['manager', ['a']],
    ['commissioner', ['b']],
    ['chief-inspector', ['a']],
  ])('lists the team of a %s', (role, ids) =>
    expect(teamFigureIds(role, team, [{ agentId: 'b' }])).toEqual(ids),
  )
  // A parentId of "0" marks a top team and must not be sent as if it were a real parent.
  it('sends no parent for a top team', () => expect(teamParams(team)).toEqual({ subTeamId: '2' }))
})

// The refused number is the first one less its last digit. A masked number passes, because it may
// come back unchanged from the server's data. Submitting does not alter the text, whether or not
// it passed the check.
it.each([
  ['0085361234567', undefined],
  ['138****6620', undefined],
  ['008536123456', '手机号格式不正确'],
  ['', '手机号格式不正确'],
])('checks the recommended number "%s" and sends it as it stands', (fieldValue, problem) => {
  const form = [{ data: [{ colName: 'phone', fieldValue }] }]
  expect(recommendProblem(form)).toBe(problem)
  expect(submittedPhone(form)).toBe(fieldValue)
})

// 2 and 1 follow-ups plus 1 visit make 4; the missing visitCount adds nothing.
it('counts visits as follow-ups too', () =>
  expect(
    followTotals([
      { type: 0, followCount: 2, visitCount: 1 },
      { type: 1, followCount: 1 },
    ]),
  ).toEqual({ follows: 4, visits: 1 }))

// The phone is left out whether it is named by colName or by fieldCode, which empties its group.
// Of "62$$朋友介绍" the part after the signs is shown, and the field with a null value gets no row.
it('shows the profile without its header fields and empty groups', () => {
  const groups = profileGroups({
    repBaseFields: [
      { colName: 'phone', fieldValue: '138' },
      { fieldCode: 'phone', fieldValue: '138' },
    ],
    repIntentFields: [],
    repBusinessFields: [
      { fieldCode: 'knowWay', fieldName: '途径', fieldValue: '62$$朋友介绍' },
      { fieldName: '职业', fieldValue: null },
    ],
    parentTags: null,
  })
  expect(groups).toEqual([{ title: '客户属性', rows: [{ name: '途径', value: '朋友介绍', isLong: false }] }])
})
