/*
 * Checks that conditions built by the customer editors select the right customers once
 * `customerFilter` applies them. Each row of the table pairs an edited field with a plain
 * predicate on a customer. The test lists whom the predicate means in one estate, then writes the
 * field with both writers, normalizes it, passes it through JSON and expects the same names in the
 * same order. The fields come from `filterFields`, so editors and filter work from one table.
 */
import { expect, test } from 'vitest'
import { chosenLeaves, syncByActiveIds } from '../../src/components/picker/treeChoice'
import { localTimeRange } from '../../src/utils/dynamicTime'
import type { TempGroupCondition } from '../../src/utils/temp-condition'
import { normalizeTempConditions } from '../../src/utils/temp-condition'
import * as edit from '../../src/qvapp-customer/edit/conditionFields'
import { customerFilter, filterFields } from './filters'
import { world } from '../world'
import type { Customer } from '../world/customers'

const estateId = '1101'
const everyone = world.customers.ofEstate(estateId)

/**
 * A code that the estate's table lacks throws here, while the rows are being built.
 */
function field(code: string) {
  const { name, format, values = [], supportOther } = filterFields(estateId).find(one => one.code === code)!
  return edit.startField({ filedCode: code, filedName: name, fieldFormat: format, values, supportOther })
}
const typed = (code: string, ...defVal: string[]) => ({ ...field(code), defVal })
const options = (code: string, ...values: string[]) => edit.chooseOptions(field(code), values)
/**
 * Goes the way of a saved condition: the values are opened as a tree, its active ids are synced,
 * and the leaves found chosen are written back to a fresh field.
 */
function leaves(code: string, ...values: string[]) {
  const { list, activeIds } = edit.treeToEdit({ ...field(code), defVal: values, paths: values })
  return edit.chooseLeaves(field(code), chosenLeaves(syncByActiveIds(list, activeIds)))
}
const last30 = localTimeRange('LAST', 30)!
const known = (customer: Customer, code: string) => (customer.profile[code] ?? '').split('、')

/** What the editors make of a choice finds exactly those whom it means. */
test.each<[string, edit.EditedField, (customer: Customer) => boolean]>([
  ['one option', options('deal_status', '3'), one => one.dealStatus === 3],
  ['several options', options('intent_level', 'A', 'B'), one => 'AB'.includes(one.intentLevel || '-')],
  [
    'any of several values',
    options('focus', '学区', '采光'),
    one => known(one, 'focus').some(value => ['学区', '采光'].includes(value)),
  ],
  ['a keyword', edit.chooseText(field('name'), 'contains', ['林']), one => one.name.includes('林')],
  [
    'without a keyword',
    edit.chooseText(field('name'), 'not_contains', ['林']),
    one => !one.name.includes('林'),
  ],
  ['typed texts', typed('phone', '1381|6620'), one => /1381|6620/.test(one.phone)],
  ['fixed days', edit.chooseTime(field('create_time'), last30), one => one.createTime >= last30[0]],
  [
    'a relative time',
    edit.chooseTime(field('last_event_time'), last30, { timeType: 'LAST', variable: 30 }),
    one => one.lastVisitTime >= last30[0],
  ],
  ['a range', typed('visit_count', '2', '3'), one => one.visitCount === 2 || one.visitCount === 3],
  ['a number', typed('service_score', '92'), one => one.serviceScore === 92],
  ['a leaf', leaves('live_area', '滨江区'), one => one.profile.live_area === '滨江区'],
  [
    'leaves',
    leaves('know_way', '抖音', '朋友介绍'),
    one => ['抖音', '朋友介绍'].includes(one.profile.know_way),
  ],
])('%s', (_, chosen, isMeant) => {
  const meant = everyone.filter(isMeant).map(({ name }) => name)
  // Together the two bounds keep a row from passing with a filter that lets everyone or no one
  // through.
  expect(meant.length).toBeGreaterThan(0)
  expect(meant.length).toBeLessThan(everyone.length)
  for (const writer of ['temp', 'group'] as const) {
    const { condition } = edit.writeField(chosen, writer)
    // The JSON round trip drops undefined properties, so the filter sees what a request body would
    // carry.
    const sent: TempGroupCondition[] = JSON.parse(JSON.stringify(normalizeTempConditions([condition])))
    expect(everyone.filter(customerFilter(estateId, sent)).map(({ name }) => name)).toEqual(meant)
  }
})
