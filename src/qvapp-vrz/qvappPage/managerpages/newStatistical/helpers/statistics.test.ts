/*
 * Checks the statistics helpers from the request body through figures, rankings and charts to the
 * house views. Much of what is tested reads the signed-in user, so `signIn` writes a session and
 * tests call it again to change user, role or settings. The published team is module state, which
 * is why it is cleared before each test. Dates are built in local time, so the expected labels
 * hold in any time zone.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { cutQuery } from '@/platform/pages/query'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { findDealKind, toDealKindOptions } from '../components/newCustomer/dealKinds'
import { conicBackground } from './analysisRings'
import { readStatQuery } from './detailNavigation'
import { funnelWidths } from './funnelPages'
import { adaptHouseRows, assembleFloors, formatWanAmount } from './houseRows'
import { maskStatPhone } from './listRows'
import { buildOverviewCards } from './overviewCards'
import { saleManagerStatApi } from './saleManagerStatApi'
import { clearStatTeam, publishStatTeam, readStoredEstate, storeEstate } from './selectedEstate'
import { buildChartPoints, sortRankRows } from './statFigures'
import { buildStatListFilter, buildStatRequestParams } from './statFrame'
import { formatWanYuan } from './statText'
import { groupBuildsByPhase, mapReturnSaleRanks } from './tradeMappers'

/**
 * Fields in `user` replace the defaults. `bizConfig` is written on each call, so a plain sign-in
 * also resets the settings.
 */
const signIn = (user: object, bizConfig = {}) =>
  saveAuthConfig({
    bizConfig,
    user: { userId: 'u1', currentEstateId: 'e1', currentOpId: 'o1', ...user } as any,
  })

// Without the clearing, a team published in one test would still hold in the next, which signs in
// as the same user.
beforeEach(() => {
  clearStatTeam()
  signIn({ currentRoleCode: 'TDJL' })
})

describe('requests', () => {
  it('has a member for each operation of the service', () => {
    // Only the number of members is compared, so adding or removing an operation means changing it
    // here.
    expect(Object.keys(saleManagerStatApi)).toHaveLength(68)
  })

  it('drops empty extras and falls back to the session for a blank op id', () => {
    // 0 has to survive where '' and null are dropped, since a status of 0 is a value. 'e2' has no
    // cached `opId`, so the blank one ends at the session's 'o1'.
    const extra = { teamId: '', status: 0, type: null }
    expect(buildStatRequestParams({ selectEstate: { estateId: 'e2', opId: ' ' }, extra })).toEqual({
      estateId: 'e2',
      opId: 'o1',
      startTime: 0,
      endTime: 0,
      status: 0,
    })
  })

  it.each([
    ['the same leader and project', {}, {}, 'T9'],
    ['a team of its own', {}, { teamId: 'T1' }, 'T1'],
    ['another project', { currentEstateId: 'e2' }, {}, undefined],
    ['the next user', { userId: 'u2' }, {}, undefined],
    ['a sales manager', { currentRoleCode: 'XSJL' }, {}, undefined],
  ])('published team: %s', (_, user, extra, teamId) => {
    // Publishing comes before the second sign-in because the team is tied to the user of that
    // moment: 'T9' belongs to 'u1' as 'TDJL' on 'e1', and each later row changes one part of that.
    publishStatTeam('T9', 'e1')
    signIn({ currentRoleCode: 'TDJL', ...user })
    expect(buildStatRequestParams({ extra }).teamId).toBe(teamId)
  })

  it('sends the team of a project whose id the session holds as a number', () => {
    signIn({ currentRoleCode: 'TDJL', currentEstateId: 7 })
    // Both the published id and the one in the request become text, so 7 and '7' meet.
    publishStatTeam('T9', getCurrentIdsSync().estateId)
    expect(buildStatRequestParams({})).toMatchObject({ estateId: '7', teamId: 'T9' })
  })

  it('stores a project for each user and role', () => {
    const estate = { estateId: 'e7', estateName: '江湾', opId: 'o7' }
    storeEstate(estate, { userId: 1, roleId: 1 })
    // The role alone differs between the two reads, which shows that it is part of the storage
    // key.
    expect([readStoredEstate({ userId: 1, roleId: 1 }), readStoredEstate({ userId: 1, roleId: 2 })]).toEqual([
      estate,
      undefined,
    ])
  })

  it('turns the filter into codes', () => {
    const dealKind = { kind: '', buildId: '7' }
    // A lower-case 'c' is no level and no number, so it goes the way of 'x'. The '0' must arrive
    // as the number 0 and not vanish as empty.
    expect(buildStatListFilter({ intent: ['A', 'c', 'x', 3], visitCount: '0', dealKind })).toEqual({
      intentLevels: [1, 3],
      visitNumber: 0,
      dealKind: { buildId: '7' },
    })
    // A filter that holds nothing usable leaves no keys, rather than keys with null or an empty
    // list.
    expect(buildStatListFilter({ intent: [], visitCount: 'abc', dealKind: {} })).toEqual({})
  })

  it('reads a list query, with an unknown chip as a custom range', () => {
    // Position 9 lies outside 0 to 7 and becomes 7. The value of `x` starts like JSON but can't be
    // parsed, so it stays text.
    const query = cutQuery(
      'title=a&startTime=1&endTime=2&selectDateIndex=9&dealKind=%7B%22kind%22%3A1%7D&x=%7Bno%7D',
    )
    const { selectDate, queryParams } = readStatQuery(query)
    expect(selectDate).toMatchObject({ startTime: 1, endTime: 2, selectDateIndex: 7, label: '自定义' })
    expect(queryParams).toEqual({ dealKind: { kind: 1 }, x: '{no}' })
  })
})

describe('figures', () => {
  // -40 yuan is -0.004 of the unit and rounds to zero, which must show without a minus sign. The
  // last row has more digits than a JavaScript number can hold, so it passes only with decimal
  // arithmetic.
  it.each([
    [null, ''],
    [' n/a ', 'n/a'],
    ['0', '0万元'],
    [-40, '0万元'],
    [12_345, '1.23万元'],
    ['10000000000.0000', '1000000万元'],
    ['123456789012345678901', '12345678901234567.89万元'],
  ])('money %s', (yuan, text) => expect(formatWanYuan(yuan)).toBe(text))

  it.each([
    [1, '2/1'],
    [7, '2/1-2/7'],
    [28, '2025/2'],
    [365, '2025年'],
  ])('labels a cycle of %i days', (days, label) => {
    // Month 1 is February, and the end is one millisecond before midnight. The 28 days therefore
    // measure slightly less than 28 and still have to read as a month.
    const cycle = { startTime: +new Date(2025, 1, 1), endTime: +new Date(2025, 1, 1 + days) - 1 }
    // The null is dropped before positions are counted, so the empty record is the second point
    // and reads '2'.
    expect(buildChartPoints([cycle, null, {}]).map(point => point.label)).toEqual([label, '2'])
  })

  it('finds the whole period among cycles whose times are text, without milliseconds', () => {
    const cycles = [
      { startTime: '2010-01-01 00:00:00', endTime: '2025-02-28 23:59:59', total: 12 },
      { startTime: '2025-02-01 00:00:00', endTime: '2025-02-28 23:59:59', total: 5 },
    ]
    // The request ends at 23:59:59.999, the text at 23:59:59, so the two match only when compared
    // by second. The second cycle shares the end but not the start and must be left out.
    const requestParams = { startTime: +new Date(2010, 0, 1), endTime: +new Date(2025, 2, 1) - 1 }
    const points = buildChartPoints(cycles, { onlyRequestRange: true, requestParams })
    expect(points.map(point => point.value)).toEqual([12])
  })

  it('keeps equal values in order in both directions, and ranks payments by money', () => {
    // The ids are the original positions. '9' and 9 tie and stay as 1 before 2 in both directions,
    // while 'x' ranks below 5.
    const rows = [5, '9', 9, 'x'].map((value, at) => ({ id: `${at}`, name: '', value }))
    expect(
      [false, true].map(asc =>
        sortRankRows(rows, asc)
          .map(row => row.id)
          .join(''),
      ),
    ).toEqual(['1203', '3012'])
    // By the leading values 80 would come before 3; by money 120.5 comes first.
    const paid = mapReturnSaleRanks({
      returnRanks: [{ returnMoney: 80 }, { returnNumber: 3, returnMoney: 120.5 }],
    })
    expect(sortRankRows(paid).map(row => row.figures!.join(' '))).toEqual(['回款,3 金额,120.5', '已回款,80'])
  })

  it('leaves out the overview cards of failed requests, and reads 0 without any request', () => {
    const types = (answers: any) => buildOverviewCards(answers).map(card => card.jumpType)
    // Passing no answers at all gives the full set of cards, whereas a key that is present but
    // undefined stands for a request that failed.
    expect(types({})).toHaveLength(8)
    expect(types({ clue: undefined })).toEqual([])
    expect(types({ clue: { total: null }, sign: undefined, signSource: {}, returnStat: {} })).toEqual([
      'payment',
    ])
    // The ratio loses its percent sign and the trend turns to upper case, as in the metric cards.
    expect(buildOverviewCards({ visit: { oldVisit: { ratio: '5%', trend: 'down' } } })[0]).toMatchObject({
      ratio: 5,
      trend: 'DOWN',
    })
  })

  it('draws funnels and rings without dividing by zero', () => {
    // Empty levels keep a width of 30 so that they stay visible, and the largest takes 100. Each
    // level ends as wide as the next one begins.
    expect(funnelWidths([0, 0, 5])).toEqual([
      { top: 30, bottom: 30 },
      { top: 30, bottom: 100 },
      { top: 100, bottom: 18 },
    ])
    // `percent` is left blank, so the shares must come from the values: '3' and 1 give 75% and
    // 25%. With one colour for two items, the second gets a default.
    const ring = (...values: any[]) =>
      conicBackground({ colors: ['red'], items: values.map(value => ({ name: '', value, percent: '' })) })
    expect(ring('3', 1)).toBe('conic-gradient(red 0% 75%, #0d59d2 75% 100%)')
    // A total of 0 has no shares, so the ring is one plain colour.
    expect(ring(0)).toBe('#f0f2f6')
  })

  it('masks each number unless the tenant allows whole ones', () => {
    // The prefix and the spaces go, and a number that is already masked gets the same four signs
    // as the others.
    const phones = '86_138 1234 6620, 139****0000'
    expect(maskStatPhone(phones)).toBe('138####6620,139####0000')
    signIn({}, { viewList: '1' })
    expect(maskStatPhone(phones)).toBe(phones)
  })
})

describe('houses', () => {
  // Small amounts are taken as ten thousands already and large ones as yuan: 8000 stays 8000,
  // while 86,000 becomes 8.6. An empty field gives way to the next key, but a 0 is shown.
  it.each([
    [{ returnMoney: 12.5 }, '12.5万'],
    [{ tradeMoney: 1_250_000 }, '125万'],
    [{ receivedMoney: 8000 }, '8000万'],
    [{ returnMoney: '', receivedMoney: 86_000 }, '8.6万'],
    [{ returnMoney: 0 }, '0万'],
    [{}, ''],
  ])('amount of %o', (row, text) => {
    expect(formatWanAmount(row, ['returnMoney', 'receivedMoney', 'tradeMoney'])).toBe(text)
  })

  it('finds floors in room numbers and puts the highest first', () => {
    // '0301' and '302' are both on floor 3. '15' and 'A' name no floor, so each gets an unlabelled
    // row of its own at the end.
    const cells = adaptHouseRows(
      ['0301', '1203', '15', '302', 'A'].map(roomNo => ({ roomNo })),
      'SUB',
    )
    expect(assembleFloors(cells).map(floor => `${floor.label}:${floor.rooms.length}`)).toEqual([
      '12:1',
      '3:2',
      ':1',
      ':1',
    ])
  })

  it('groups buildings by stage in order of appearance', () => {
    // The empty record has no stage and no id. Its id is made from its position in the whole list,
    // 1, not from its place in the group.
    const phases = groupBuildsByPhase({
      list: [{ estateStage: 'A', buildId: 1 }, {}, { estateStage: 'A', buildId: 3 }],
    })
    expect(phases.map(phase => phase.items.map(item => item.id))).toEqual([['1', '3'], ['build-默认-1']])
  })

  it.each([
    ['tradeMoney', 1_250_000],
    ['returnMoney', 125],
  ])('shows the %s of a building in ten thousands', (moneyKey, money) =>
    expect(groupBuildsByPhase([{ [moneyKey]: money }], { moneyKey })[0].items[0].amount).toBe('125万'),
  )

  it('tells a building apart under each of its two kinds', () => {
    // Both kinds hold building 12, so the id alone would find the one under 'HOME'. The ids also
    // differ in type, number against text.
    const options = toDealKindOptions(
      ['HOME', 'SHOP'].map(kind => ({ kind, children: [{ kind, buildId: 12 }] })),
    )
    expect(findDealKind(options, { kind: 'SHOP', buildId: '12' }, '12')).toBe(options[1].children[0])
  })
})
