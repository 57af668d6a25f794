/*
 * Checks the plain functions behind the customer lists by feeding them values and comparing
 * results, without mounting a page. The cases follow a choice from the tap on an option to the
 * finished query, then cover the menu of a card, the marking of a keyword in phone numbers and the
 * address that a card opens.
 */
import { describe, expect, it } from 'vitest'
import { toggleOption } from '@/qvapp-vrz/composables/useFilterPage'
import { overdueQuery } from '../../managerpages/overdueList/presets'
import { tidySearchData } from '../../managerpages/searchStateUser/stageSearch'
import { stageCardUrl } from './components/customerCard/stageCard'
import { commonFilterGroups as groups, filterReportToQuery } from './filterTables'
import { consultantOffers, followedDefaults } from './listRules'

/**
 * Months count from 0, so 4 is May. The time is 15:00 local, so a date formatted in local time
 * shows the given day.
 */
const may = (day: number) => new Date(2024, 4, day, 15).getTime()

describe('the query of a filtered list', () => {
  it('appends to lists, sets single values, and leaves the defaults untouched', () => {
    // The first two intention choices are levels 0 and 1, and the second perfection choice is
    // `<50%`, hence 0.5. The range has no end, so both times fall on 5 May.
    const query = filterReportToQuery(followedDefaults, {
      sortTime: { field: 'sort', value: 1 },
      intentLevel: { select: groups.intention.children!.slice(0, 2) },
      filter: {
        select: [...groups.masterOrExempt.children!, groups.perfection.children![1]],
        timeList: [{ value: 4, startTime: may(5) }],
      },
    })
    expect(query).toMatchObject({
      sort: 1,
      intentLevel: [0, 1],
      jointMaster: 1,
      exemptionLate: 1,
      perfectScale: 0.5,
      timeType: 4,
      startTime: '2024-05-05 00:00:00',
      endTime: '2024-05-05 23:59:59',
    })
    // Runs on the same defaults as the query above, so a value written into them there would show
    // here.
    expect(filterReportToQuery(followedDefaults)).toMatchObject({ sort: 4, intentLevel: [], jointMaster: 0 })
  })

  it('sends chosen customer fields with their groups, each once', () => {
    const tree = [
      { id: 1, children: [{ id: 11 }, { id: 12 }] },
      { id: 2, children: [{ id: 21 }] },
    ]
    // Group 1 comes once although two of its children are chosen. Group 2 is left out because 21
    // isn't.
    expect(filterReportToQuery({}, { filtCusFields: [11, 12] }, tree).filtCusFields).toEqual([1, 11, 12])
  })

  // The filter page reports in another shape than the bar: options lie in separate lists and name
  // their query key in `type`.
  it('reads the selection of the filter page, with time fields only for a chosen time', () => {
    const filter = {
      multiList: [0, 1].map(value => ({ type: 'intentLevel', name: `${value}`, value })),
      radioList: [{ type: 'exemptionLate', name: '免逾期', value: 1 }],
      timeList: [{ type: 'time', name: '新增时间', value: 1, startTime: may(5), endTime: may(9) }],
    }
    expect(overdueQuery({ filter })).toMatchObject({
      intentLevel: [0, 1],
      exemptionLate: 1,
      endTime: '2024-05-09 23:59:59',
    })
    // The key must be absent, not just empty, when no time is chosen.
    expect(overdueQuery({ filter: { ...filter, timeList: [] } })).not.toHaveProperty('timeType')
  })
})

// A second tap on a chosen option clears it. Another option replaces it in a single choice and
// joins it in a multiple one.
it.each([
  ['a', false, []],
  ['b', false, ['b']],
  ['b', true, ['a', 'b']],
])('a tap on %s beside the chosen a, multiple: %s', (name, isMultiple, names) => {
  const option = (name: string) => ({ type: 'stage', name, value: name })
  expect(toggleOption([option('a')], option(name), isMultiple).map(one => one.name)).toEqual(names)
})

// The clue rows show that pinning doesn't matter on tab 1, and that `customer` needs a phone
// number. `bqyh` appears for a hidden phone, and `toppingFlag` 1 turns `zdkh` into `qxzd`.
it.each([
  [{ estateClueId: '1' }, 1, true, 'xsbjzl'],
  [{ estateClueId: '1', oppId: '1' }, 1, true, 'xsbjzl'],
  [{ estateClueId: '1', phone: '138****1111', ifHidePhone: 1 }, 1, true, 'customer xsbjzl bqyh'],
  [{ oppId: '1' }, 2, true, 'txgj bq bjzl yrgkc pkjy fqrc zdkh'],
  [{ oppId: '1' }, 2, false, 'txgj bq bjzl yrgkc pkjy fqrc'],
  [{ oppId: '1', ifHidePhone: 1, toppingFlag: 1 }, 2, true, 'txgj bq bjzl yrgkc pkjy fqrc bqyh qxzd'],
] as const)('offers the actions of %j on tab %i, pinning: %s', (card, kind, mayPin, ids) => {
  // The permits for joint groups and enterprise customers are missing, so `lmkh` and
  // `editEnterprise` are in no expected menu.
  const permits = { applyBtnState: true, hiddenCompletePermit: { enableFlag: true } }
  expect(consultantOffers(card, permits, kind, mayPin).join(' ')).toBe(ids)
})

// The number that holds the keyword moves to the front: 456 is split into 4 and 56, and 123
// follows after a comma. Without a match, all numbers stay together in `pos`.
it.each([
  [['123', '456'], '56', { pre: '4', act: '56', pos: ',123' }],
  [['123', '456'], '9', { pre: '', act: '', pos: '123,456' }],
  [null, '1', { pre: '', act: '', pos: '' }],
])('splits %j around %s', (phone, keyword, parts) => expect(tidySearchData(phone, keyword)).toEqual(parts))

// The type may be a number or, as in the third row, a string. Type 0 opens nothing.
it.each([
  [1, /cluesDetail\/index\?clueId=7$/],
  [2, /sourceType=2&oppId=8.*&info=/],
  ['3', /sourceType=3&oppId=8.*isFutureOverdue=false$/],
  [0, /^undefined$/],
])('opens a stage card of type %j', (cardType, url) => {
  // `String` turns a missing address into text, so that one pattern check serves every row.
  expect(String(stageCardUrl({ cardType, cardInfo: { clueId: 7, oppId: '8' } }))).toMatch(url)
})
