/** What the filter bar shows for a form, and how its panels change the form. */
import type { StaffTeam } from '@/api/consultantApi'
import {
  containsAll,
  customPeriod,
  dateOptions,
  filterOptionTable,
  hasAnyCommon,
  recentDayRange,
  type FilterConfig,
  type FilterForm,
  type FilterOption,
  type ParamsConfig,
} from './options'

export interface PortraitGroup {
  typeId: string
  typeName: string
  valueList?: { valueId: string; valueName: string }[] | null
}

/**
 * Only the form is required; a source that has not loaded yet counts as an empty list.
 */
export interface MenuSources {
  form: FilterForm
  paramsConfig?: ParamsConfig
  teams?: StaffTeam[]
  portraits?: PortraitGroup[]
  communicationTypes?: FilterOption[]
}

/** A filter's configuration with its key in `value`. */
export type SelectConfig = FilterConfig & { value: string }
/**
 * `label` is the text on the bar; `isSet` tells whether the form holds a value for it.
 */
export type Menu = SelectConfig & { label: string; isSet: boolean }

/**
 * Pages may name a field differently: with `{ startTime: 'fromDate' }` the start is read from
 * `form.fromDate`.
 */
export const fieldOf = (key: string, paramsConfig?: ParamsConfig) => paramsConfig?.[key] ?? key

/** A form value as a list of texts; empty when nothing is chosen. */
export const chosenOf = (value: unknown): string[] =>
  [value ?? []]
    .flat()
    .map(String)
    .filter(one => one !== '')

/**
 * As texts, because forms hold ids both as numbers and as texts.
 */
export const userIdsOf = (team: StaffTeam) => (team.userInfoList ?? []).map(({ userId }) => String(userId))

/**
 * Gives two texts in any case; a missing end is the empty text.
 */
export const periodOf = (form: FilterForm, paramsConfig?: ParamsConfig) =>
  ['startTime', 'endTime'].map(key => String(form[fieldOf(key, paramsConfig)] ?? ''))

/**
 * Builds the choices of a filter. Those that depend on loaded data or on today are made anew on
 * each call; the others come from the table.
 */
function optionsOf(key: string, config: FilterConfig, sources: MenuSources): FilterOption[] {
  const { form, portraits = [], communicationTypes = [] } = sources
  // `labelOf` compares with the texts of `chosenOf`, so a numeric value would never match.
  if (key === 'level2Type') return communicationTypes.map(type => ({ ...type, value: String(type.value) }))
  if (config.type === 'date') return dateOptions(config.isAll)
  // The leading entry with the empty value also serves as the label while nothing is chosen,
  // through the fallback in `setMenuList`.
  if (config.flag === 'portrait')
    return [
      { label: '全部标签组', value: '' },
      ...portraits.map(({ typeId, typeName }) => ({ label: typeName, value: String(typeId) })),
    ]
  // Offers the values of the chosen groups alone. Without a chosen group just the first entry is
  // left, even if the form still holds a value id.
  if (config.flag === 'portraitValue')
    return [
      { label: '全部标签点', value: '' },
      ...portraits
        .filter(({ typeId }) => hasAnyCommon([typeId], chosenOf(form.portraitTypeIds)))
        .flatMap(({ valueList }) => valueList ?? [])
        .map(({ valueId, valueName }) => ({ label: valueName, value: String(valueId) })),
    ]
  return config.options ?? []
}

function staffLabel(teams: StaffTeam[], ids: string[]) {
  // The first team whose members are all among the ids wins, even if further people are chosen: 2,
  // 3 and 4 give the team of 3 and 4.
  const team = teams.find(one => containsAll(userIdsOf(one), ids))
  const users = teams.flatMap(({ userInfoList }) => userInfoList ?? [])
  // Otherwise the first chosen person in team order, not in the order of the taps; undefined when
  // nobody matches.
  return team?.teamName ?? users.find(({ userId }) => ids.includes(String(userId)))?.userName
}

/**
 * An empty or undefined result means that there is no label of its own, and `setMenuList` falls
 * back to the first option or the title.
 */
function labelOf(config: SelectConfig, chosen: string[], { form, paramsConfig, teams = [] }: MenuSources) {
  const { type, flag, options = [], defaultLabel, title } = config
  if (type === 'date') {
    // Both ends must equal a preset's to the second, otherwise the period counts as custom.
    // Without a start the result is the empty text.
    const [start, end] = periodOf(form, paramsConfig)
    return (
      start && (options.find(({ time }) => time?.[0] === start && time[1] === end)?.label ?? customPeriod)
    )
  }
  if (type === 'user') return staffLabel(teams, chosen) ?? defaultLabel
  // The chosen percentages do not appear in the label; `isSet` alone tells that there are some.
  if (type === 'percent') return defaultLabel ?? title
  if (flag) return options.find(({ value }) => value === chosen[0])?.label
  // With several choices, the label is the one that comes first among the options.
  return chosen.length ? options.find(({ value }) => chosen.includes(value))?.label : defaultLabel
}

export function setMenuList(keys: readonly string[], sources: MenuSources): Menu[] {
  return keys.flatMap(key => {
    const known = filterOptionTable[key]
    // A key that the table does not know is left out of the bar.
    if (!known) return []
    const config = { ...known, value: key, options: optionsOf(key, known, sources) }
    // A date filter has no field under its own key, so its start time tells whether it is set.
    const field = fieldOf(known.type === 'date' ? 'startTime' : key, sources.paramsConfig)
    const chosen = chosenOf(sources.form[field])
    // Needs `||` for the label, as a date without a start yields an empty text, which `??` would
    // keep.
    const label = labelOf(config, chosen, sources) || (config.options[0]?.label ?? config.title)
    return { ...config, label, isSet: chosen.length > 0 }
  })
}

/** The emptied form; a bar whose first filter does not offer all dates returns to today. */
export function resetForm(form: FilterForm, isAll = false): FilterForm {
  const [start, end] = isAll ? ['', ''] : recentDayRange()
  // Covers both pairs of names for a period; a name that the form lacks is not added to it.
  const fixed: FilterForm = { startTime: start, fromDate: start, endTime: end, toDate: end, compRate: [] }
  return Object.fromEntries(
    Object.entries(form).map(([field, value]) => [field, Array.isArray(value) ? [] : (fixed[field] ?? '')]),
  )
}

/** A multiple choice after a tap; the empty text stands for "all". */
export function toggleChoice(current: unknown, value: string): string[] | '' {
  const chosen = chosenOf(current)
  const next = chosen.includes(value) ? chosen.filter(one => one !== value) : [...chosen, value]
  // Never returns an empty list: removing 'a' from `['a']` gives the empty text, just as tapping
  // "all" does.
  return value === '' || !next.length ? '' : next
}

/**
 * Non-digits go first, including a sign or a decimal point, so '1.5' reads as 15. Text without
 * digits counts as 0 before the limits apply: '12a5' within 0 to 100 gives 100.
 */
export const clampDigits = (text: string, min: number, max: number) =>
  Math.min(max, Math.max(min, Number(text.replace(/\D/g, ''))))

/** The selection after a tap on a team's tick. */
export function toggleTeam(selected: string[], team: StaffTeam): string[] {
  const ids = userIdsOf(team)
  // A fully ticked team is cleared, a partly ticked one completed: for members 1 and 2, `['3',
  // '1']` becomes `['3', '1', '2']`. The set keeps 1 from appearing twice. People outside the team
  // stay selected.
  return containsAll(ids, selected)
    ? selected.filter(id => !ids.includes(id))
    : [...new Set([...selected, ...ids])]
}
