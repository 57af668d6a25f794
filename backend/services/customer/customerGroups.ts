/*
 * Manages the customer groups of a user in a project: listing, ordering, renaming, pinning and
 * deleting them, and describing their conditions in words. Handlers take groups from `groupsOf`
 * and change them in place. The filter fields of the project serve twice, as the catalogue for the
 * condition editors and as the source of the option names in the descriptions.
 */
import type { ConditionField, CustomerGroup } from '../../../src/api/customerGroupApi'
import { dynamicTimeTypes, type DynamicTimeType } from '../../../src/utils/dynamicTime'
import { filterFields } from '#backend/records/filters'
import { type Call, defineService, refuse } from '#backend/server/service'
import type { Group } from '#backend/world/groups'

/**
 * Sorting and deleting work directly on this array and store nothing back, so they count on `of`
 * returning the kept list and not a copy.
 */
const groupsOf = ({ world, user, session }: Call) => world.groups.of(user.id, session.estateId)

const find = (call: Call, id: unknown) =>
  groupsOf(call).find(group => group.id === String(id)) ?? refuse('400', '分组不存在或已被删除')

interface Option {
  value: string
  name: string
  children?: Option[]
}
/**
 * Flattens the option tree at every depth, a parent before its children, so a chosen value finds
 * its name wherever it sits.
 */
const namesOf = (options: Option[] = []): [string, string][] =>
  options.flatMap(({ value, name, children }) => [[value, name], ...namesOf(children)])
const operators: Record<string, string> = {
  contains: '包含',
  not_contains: '不包含',
  is_empty: '为空',
  is_not_empty: '不为空',
}

/**
 * The first matching case wins: relative time, then dates, then number ranges, then plain lists
 * with an operator in front.
 */
function valueText(condition: Group['conditions'][number], options?: Option[]): string {
  const { dynamicsTime, fieldFormat, fullValues, operator = '', otherContent } = condition
  const { timeType, variable } = dynamicsTime ?? {}
  // A `variable` of 30 adds 30天 to the label; without one, or with 0, the label stands alone.
  if (timeType) return dynamicTimeTypes[timeType as DynamicTimeType].label + (variable ? `${variable}天` : '')
  const names = new Map(namesOf(options))
  // Takes a single value as well as an array. A value with no known option is shown as it is.
  const values = [condition.values ?? []].flat().map(value => names.get(String(value)) ?? String(value))
  // Two dates read like 2025-03-01 至 2025-03-31, with the time of day cut off.
  if (Number(fieldFormat) === 5) return values.map(time => time.slice(0, 10)).join(' 至 ')
  if (Number(fieldFormat) === 6) return values.join(' ~ ')
  // Ready-made `fullValues` replace both the values and the free text. With neither, `is_empty`
  // still reads 为空, from the operator alone.
  const parts = fullValues?.length ? fullValues : [...values, ...(otherContent ? [otherContent] : [])]
  return (operators[operator] ?? '') + parts.join('、')
}

const descriptionOf = ({ conditions }: Group, estateId: string) => {
  const fields = filterFields(estateId)
  return conditions
    .map(condition => {
      // Conditions carry the field's code under either spelling. When no field has that code, the
      // values are shown without names.
      const code = condition.fieldCode || condition.filedCode
      return `${condition.filed}：${valueText(condition, fields.find(field => field.code === code)?.values)}`
    })
    .join('；')
}

const shown = (group: Group, estateId: string): CustomerGroup => ({
  id: group.id,
  realId: group.id,
  groupName: group.name,
  ilk: group.own ? 1 : 0,
  appTopupFlag: group.pinned,
  description: descriptionOf(group, estateId),
})

/** The fields of the editors, as the catalogue of a project. */
const catalogue = (call: Call) =>
  filterFields(call.session.estateId).map(
    ({ code, name, className, format, values, supportOther }): ConditionField => ({
      filedCode: code,
      filedName: name,
      className,
      fieldFormat: format,
      fieldStatus: 1,
      supportOther: Boolean(supportOther),
      values: values ?? [],
    }),
  )

export default defineService({
  'GET /customer/customer-group/list': call => {
    const all = groupsOf(call)
    const groups = (some: Group[]) => some.map(group => shown(group, call.session.estateId))
    // The split goes by `own`, not by `pinned`, which only travels along as `appTopupFlag`.
    return {
      allGroups: groups(all),
      pinGroups: groups(all.filter(group => !group.own)),
      sideGroups: groups(all.filter(group => group.own)),
    }
  },
  'GET /customer/customer-group/detail': call => {
    const group = find(call, call.query.id)
    const recent = { dynamicsTime: { timeType: 'LAST', variable: 30 }, values: [], fieldFormat: 5 }
    // Group 7 gets its rule written out here, as its membership is decided in code by
    // `systemGroups` in customers.ts, also with 30 days. The two have to change together.
    const conditions =
      group.id === '7' ? [{ ...recent, filedCode: 'last_event_time', filed: '来访时间' }] : group.conditions
    return { id: group.id, groupName: group.name, rule: JSON.stringify({ conditions }) }
  },
  'POST /customer/customer-group/sort': call => {
    const places = new Map<string, number>(
      (call.body.groups ?? []).map(({ id, sort }: { id: string; sort: number }) => [
        String(id),
        Number(sort),
      ]),
    )
    // The one with all customers is not sent and stays first.
    groupsOf(call).sort((a, b) => (places.get(a.id) ?? 0) - (places.get(b.id) ?? 0))
  },
  'POST /customer/customer-group/rename': call => {
    const group = find(call, call.body.id)
    const name = String(call.body.groupName ?? '').trim()
    if (!group.own) refuse('400', '系统分组不能重命名')
    if (!name || name.length > 15) refuse('400', '分组名称为1-15个字')
    // The group itself is left out of the comparison, so saving it under its present name is
    // allowed.
    if (groupsOf(call).some(other => other !== group && other.name === name))
      refuse('400', '已有同名分组，请换一个名称')
    group.name = name
  },
  'DELETE /customer/customer-group/:id': call => {
    const group = find(call, call.params.id)
    if (!group.own) refuse('400', '系统分组不能删除')
    const groups = groupsOf(call)
    groups.splice(groups.indexOf(group), 1)
  },
  'POST /customer/customer-group/top-up': call => {
    find(call, call.body.groupId).pinned = true
  },
  'DELETE /customer/customer-group/top-up/:groupId': call => {
    find(call, call.params.groupId).pinned = false
  },
  'GET /customer/customer-group/conditions': call => ({ conditions: catalogue(call) }),
  'GET /customer/customer-group/conditions-by:class': call => {
    // Only the data board's drill-downs filter by this one.
    const fields = catalogue(call).filter(({ filedCode }) => filedCode !== 'duration_type')
    // Classes keep the order in which their fields first appear, and the ids count up from 41 in
    // that order. An id therefore shifts when a class before it comes or goes.
    return [...new Set(fields.map(field => field.className))].map((className, index) => ({
      classId: String(41 + index),
      className,
      conditions: fields.filter(field => field.className === className),
    }))
  },
})
