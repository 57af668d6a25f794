/*
 * Tests the logic of the filter bar without rendering it. The chip cases send a selection through
 * a row of taps and then through `resolveFilter`, so they compare the final records and not the
 * steps between. The bar cases change a reactive table of tabs and look at the cells and the
 * collected reports; each makes its own setup, because the bar keeps state between calls.
 */
import { describe, expect, it } from 'vitest'
import { nextTick, ref } from 'vue'
import { areAllChosen, chosenBelow, chosenSet, toggleNodes } from './chooser'
import { resolveFilter, startSelection, toggleChip, wholeNumberText } from './filterSelection'
import type { ConditionTab, FilterGroup } from './types'
import { useConditions } from './useConditions'

const group = (actionType: FilterGroup['actionType'], ...ids: string[]): FilterGroup => ({
  id: actionType,
  name: '',
  actionType,
  children: ids.map(id => ({ id, name: id, value: id })),
})
const groups = [group('multi', 'm1', 'm2'), group('radio', 'r1', 'r2'), group('radioTime', 't1', 't2')]

describe('the chip pane', () => {
  // The columns are the taps in order, the chosen ids and the time chip. In the second case r2
  // replaces r1 and goes to the end of the list.
  it.each([
    ['m2 r1 m1', 'm2 r1 m1', ''],
    ['m1 r1 r2', 'm1 r2', ''],
    ['r1 r1 m1 m1', '', ''],
    ['t1 t2', '', 't2'],
    ['t1 t1', '', ''],
  ])('after taps on %s', (taps, chosen, time) => {
    // The first letter of an id finds its group, as 'mrt' has the same order as `groups`. A fixed
    // time of 5 replaces the clock, so the dates can be compared.
    const selection = taps
      .split(' ')
      .reduce((now, id) => toggleChip(now, groups['mrt'.indexOf(id[0])], id), startSelection(null, 5))
    const { select, timeList } = resolveFilter(groups, selection)
    expect(select.map(chip => chip.id).join(' ')).toBe(chosen)
    expect(timeList).toMatchObject(time ? [{ id: time, startTime: 5, endTime: 5 }] : [])
  })

  // '007' loses its zeros. '0' is not above zero, and '天' leaves empty text, which `Number` turns
  // into 0, so neither gives a record.
  it.each([
    ['007', [7]],
    ['0', []],
    ['天', []],
  ])('takes %s as overdue days', (typed, values) => {
    const { select } = resolveFilter([], startSelection({ inputData: { expireDay: wholeNumberText(typed) } }))
    expect(select.map(chip => chip.value)).toEqual(values)
  })
})

it('chooses all of a list, then none, and counts over three levels', () => {
  const entries = [{ id: 1 }, { id: 2 }]
  // The text '2' already matches the number 2, so only 1 is added. The 9 is foreign to the list
  // and survives both taps.
  const all = toggleNodes(['2', 9], entries)
  expect([all, areAllChosen(chosenSet(all), entries)]).toEqual([['2', 9, 1], true])
  expect(toggleNodes(all, entries)).toEqual([9])
  expect(
    chosenBelow(chosenSet(all), { id: 'g', children: [{ id: 's', children: entries }, { id: 9 }] }),
  ).toBe(3)
})

describe('the bar', () => {
  function setUp() {
    const tab = (componentType: ConditionTab['componentType'], data: unknown[], defaultValue: unknown) => ({
      id: componentType,
      type: componentType,
      field: componentType,
      text: '原文',
      componentType,
      data,
      defaultValue,
    })
    const tabs = ref<ConditionTab[]>([
      tab('sort', [{ label: '最近', value: 1 }], ['1']),
      tab('choose', [], ['a', 'b']),
      tab('filtrate', groups, { selectId: ['m1', 'gone'], timeData: { timeId: 'gone' } }),
    ])
    const reports: Record<string, any>[] = []
    const bar = useConditions(
      () => tabs.value,
      values => reports.push(values),
    )
    // The panel must be opened first, since a confirmed result goes to the open cell.
    function choose(ids: string[]) {
      bar.toggle(1)
      bar.confirmPanel({ ids, filter: { select: [], timeList: [] }, filterSelIds: {}, filterType: '' })
    }
    return { tabs, reports, bar, choose, counts: () => bar.cells.value.map(cell => cell.num) }
  }

  // The default '1' matches the option value 1 although one is text, and 'gone' is in no group, so
  // the last cell counts just one chip.
  it("starts silently from the defaults, and leaves the page's table alone", () => {
    const { tabs, reports, bar, choose, counts } = setUp()
    expect([bar.cells.value[0].text, counts(), reports]).toEqual(['最近', [0, 2, 1], []])
    choose(['c'])
    expect(reports).toMatchObject([
      { sort: { value: 1 }, choose: ['c'], filtrate: { select: [{ id: 'm1' }], timeList: [] } },
    ])
    expect(tabs.value[1].defaultValue).toEqual(['a', 'b'])
  })

  // The watcher runs after the change, hence the ticks. A count of 1 is the user's choice; 2 is
  // the default again.
  it('keeps the choices when only option data changes, and rebuilds on any other change', async () => {
    const { tabs, bar, choose, counts } = setUp()
    choose(['c'])
    tabs.value[1].data = [{ list: [] }]
    await nextTick()
    expect([counts()[1], bar.cells.value[1].data]).toEqual([1, [{ list: [] }]])
    tabs.value[1].text = '新标题'
    await nextTick()
    expect(counts()[1]).toBe(2)
  })

  it('forgets all values on a reset, without reporting', () => {
    const { reports, bar, choose } = setUp()
    bar.reset()
    choose(['c'])
    expect(reports).toEqual([{ choose: ['c'] }])
  })
})
