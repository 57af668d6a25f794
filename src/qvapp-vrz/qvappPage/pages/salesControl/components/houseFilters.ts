/** The filters of the house grid: how they are built, edited and turned into request parameters. */
import { listOf } from '@/qv-base/http/dataOf'
import type { Decimal, EstateBuild } from '@/qvapp-vrz/houses/houseRecords'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { decimalOf } from '@/utils/money'

/**
 * One pair of bounds, filled by typing or from a preset. `minKey` and `maxKey` are the request
 * parameters; an empty bound is open.
 */
export interface HouseRange {
  title: string
  minKey: string
  maxKey: string
  /** The typed bounds. */
  min: string
  max: string
  preset: { title: string; min: string; max: string }[]
  presetIndex?: number
}

/**
 * `key` is both the route property that presets the filter and the request parameter it becomes.
 */
export interface ListFilter {
  type: 'select'
  title: string
  key: 'estateStage' | 'buildPartition'
  options: string[]
  selectValue: string[]
}

/**
 * `activeChildrenIndex` is only the building on display. The chosen ones are in `buildDtoList`,
 * where an empty `unitOrShowFloor` stands for the whole building.
 */
export interface BuildFilter {
  type: 'cascadeSelect'
  title: string
  children: EstateBuild[]
  activeChildrenIndex: number
  buildDtoList: { buildId: Id; unitOrShowFloor: string[] }[]
}

export interface RangeFilter {
  type: 'inputSelect' | 'cascadeInputSelect'
  title: string
  unit: '万元' | 'm²'
  children: HouseRange[]
  activeChildrenIndex: number
}

export type HouseFilterItem = ListFilter | BuildFilter | RangeFilter
/**
 * The first three places are fixed, while the number of range filters depends on the kind of
 * house.
 */
export type HouseFilters = [stage: ListFilter, partition: ListFilter, build: BuildFilter, ...RangeFilter[]]

/** A preset's bounds are read from its title: "80万以下", "80-150万" or "500万以上". */
function range(title: string, name: string, presets: string): HouseRange {
  // Presets are split at spaces, so a title can't contain one, and each needs a number.
  const preset = presets.split(' ').map(title => {
    // "80-150万" gives 80 and 150, and "500万以上" gives 500 and an empty upper bound. For "80万以下" the
    // only number becomes the upper bound.
    const [first, second = ''] = title.match(/[\d.]+/g)!
    return title.endsWith('以下') ? { title, min: '', max: first } : { title, min: first, max: second }
  })
  return { title, minKey: `min${name}`, maxKey: `max${name}`, min: '', max: '', preset }
}

/**
 * Two ranges, as with the house prices, make a cascade; a single one makes plain inputs.
 */
const rangeFilter = (title: string, unit: RangeFilter['unit'], ...children: HouseRange[]): RangeFilter => ({
  type: children.length > 1 ? 'cascadeInputSelect' : 'inputSelect',
  title,
  unit,
  children,
  activeChildrenIndex: 0,
})

const rangeFiltersOf = (kind: string) =>
  kind === 'KIND_CARPORT'
    ? [
        rangeFilter(
          '价格',
          '万元',
          range('价格', 'StadTotalPrice', '10万以下 10-15万 15-25万 25-35万 35万以上'),
        ),
      ]
    : [
        rangeFilter(
          '价格',
          '万元',
          range('标准总价', 'StadTotalPrice', '80万以下 80-150万 150-250万 250-350万 300-500万 500万以上'),
          range('建筑单价', 'BuildUnitPrice', '0.5万以下 0.5-1万 1-1.5万 1.5-2万 2-2.5万 2.5万以上'),
        ),
        rangeFilter(
          '面积',
          'm²',
          range(
            '面积',
            'RealUseArea',
            '50㎡以下 50-70㎡ 70-90㎡ 90-110㎡ 110-130㎡ 130-150㎡ 150-200㎡ 200㎡以上',
          ),
        ),
      ]

/** `route` presets the stage and the partition, and names the building that the panel starts on. */
export function createHouseFilters(
  route: { kind: string; estateStage?: string; buildPartition?: string; buildId?: string },
  {
    stages = [],
    partitions = [],
    builds = [],
  }: { stages?: string[]; partitions?: string[]; builds?: EstateBuild[] } = {},
): HouseFilters {
  // Compared as text but kept as the listed option. A route value that isn't listed is still
  // selected as it stands.
  const list = (title: string, key: ListFilter['key'], options: string[]): ListFilter => ({
    type: 'select',
    title,
    key,
    options,
    selectValue: route[key] ? [options.find(one => String(one) === route[key]) ?? route[key]] : [],
  })
  // The order must match the `HouseFilters` tuple. An unknown `buildId` gives -1, which is raised
  // to 0, and the building shown at the start is not yet chosen.
  return [
    list('分期', 'estateStage', stages),
    list('分区', 'buildPartition', partitions),
    {
      type: 'cascadeSelect',
      title: route.kind === 'KIND_CARPORT' ? '区域' : '楼栋',
      children: builds,
      activeChildrenIndex: Math.max(
        0,
        builds.findIndex(one => String(one.buildId) === route.buildId),
      ),
      buildDtoList: [],
    },
    ...rangeFiltersOf(route.kind),
  ]
}

/**
 * An empty list needs the length test, since `every` is true for it.
 */
export const hasAll = (ticked: string[], options: string[]) =>
  options.length > 0 && options.every(one => ticked.includes(one))

/** The empty value stands for "all". */
export function toggleValue(ticked: string[], options: string[], value: string): string[] {
  // With options A and B, the empty value turns [A] into [A, B] and then into []. The result is a
  // new array, so neither argument is changed.
  if (!value) return hasAll(ticked, options) ? [] : [...options]
  return ticked.includes(value) ? ticked.filter(one => one !== value) : [...ticked, value]
}

export const entryOf = (filter: BuildFilter, build?: EstateBuild) =>
  filter.buildDtoList.find(one => one.buildId === build?.buildId)

/**
 * Works on whole buildings: ticking adds an entry without units, and unticking drops the entry
 * with any units in it.
 */
export function chooseCheckbox(filter: BuildFilter, build: EstateBuild) {
  const entry = entryOf(filter, build)
  if (entry) filter.buildDtoList = filter.buildDtoList.filter(one => one !== entry)
  else filter.buildDtoList.push({ buildId: build.buildId, unitOrShowFloor: [] })
}

/** Unticking "all" drops the building; unticking its units one by one keeps it, as a whole. */
export function toggleUnit(filter: BuildFilter, build: EstateBuild, value: string) {
  const options = listOf(build.buildUnitOrFloor)
  const ticked = toggleValue(entryOf(filter, build)?.unitOrShowFloor ?? [], options, value)
  // A building without listed units also ends up here, so its "all" simply switches the building
  // on and off.
  if (!value && !ticked.length) return chooseCheckbox(filter, build)
  // The first unit ticked in a building needs an entry to be stored in, so the entry is made first
  // and looked up again below.
  if (!entryOf(filter, build)) chooseCheckbox(filter, build)
  entryOf(filter, build)!.unitOrShowFloor = ticked
}

/** A chosen building that is no longer listed would filter invisibly. */
export function setBuilds(filter: BuildFilter, builds: EstateBuild[]) {
  filter.children = builds
  // The old index could point past the end of the new list.
  filter.activeChildrenIndex = 0
  filter.buildDtoList = filter.buildDtoList.filter(({ buildId }) =>
    builds.some(one => one.buildId === buildId),
  )
}

/**
 * Choosing the same preset again, or passing no index, clears it. The typed bounds are emptied as
 * well, because they would come before the preset.
 */
export function choosePreset(range: HouseRange, index?: number) {
  Object.assign(range, { presetIndex: range.presetIndex === index ? undefined : index, min: '', max: '' })
}

export function maxBlur(range: HouseRange) {
  // Turns 150 to 80 into 80 to 150. An empty or zero upper bound is left alone, so a lone lower
  // bound stays in place.
  if (Number(range.max) && Number(range.min) > Number(range.max))
    [range.min, range.max] = [range.max, range.min]
}

/**
 * The ranges are cleared by `choosePreset` without an index. Handed directly to `forEach`, it
 * would take each range's position for a preset.
 */
export function resetFilter(filter: HouseFilterItem) {
  if (filter.type === 'select') filter.selectValue = []
  else if (filter.type === 'cascadeSelect') filter.buildDtoList = []
  else filter.children.forEach(range => choosePreset(range))
}

export function isFilterSet(filter: HouseFilterItem): boolean {
  if (filter.type === 'select') return filter.selectValue.length > 0
  if (filter.type === 'cascadeSelect') return filter.buildDtoList.length > 0
  // Compared with undefined because 0 is the first preset.
  return filter.children.some(({ min, max, presetIndex }) => min || max || presetIndex !== undefined)
}

/** Typed bounds come before the preset; the bounds in use are written back into the inputs. */
function settleRange(range: HouseRange, unit: RangeFilter['unit']): [string, Decimal][] {
  // The swap comes first, so that reversed bounds can still match the preset below.
  maxBlur(range)
  // With no preset chosen the index is -1, which finds nothing.
  const preset = range.preset[range.presetIndex ?? -1]
  if (preset && !range.min && !range.max) Object.assign(range, { min: preset.min, max: preset.max })
  // Drops the preset once the bounds differ from it. Without a preset the first comparison is
  // already true, so `preset.max` is not reached.
  if (preset?.min !== range.min || preset.max !== range.max) range.presetIndex = undefined
  // Amounts typed in units of ten thousand are sent in full, so 80 becomes 800000; areas go as
  // typed. An empty bound is sent as an empty string.
  const sent = (bound: string) =>
    decimalOf(bound)
      ?.times(unit === '万元' ? 10_000 : 1)
      .toNumber() ?? ''
  return [
    [range.minKey, sent(range.min)],
    [range.maxKey, sent(range.max)],
  ]
}

/** The parameters of the filters that are set or open. */
export const applyFilters = (filters: HouseFilterItem[], open?: HouseFilterItem): Record<string, unknown> =>
  Object.fromEntries(
    filters
      .filter(filter => filter === open || isFilterSet(filter))
      .flatMap((filter): [string, unknown][] => {
        // Copied, so that later ticks don't reach parameters already handed out. An open filter
        // that was just emptied still gives its key, which lets it replace an earlier value.
        if (filter.type === 'select') return [[filter.key, [...filter.selectValue]]]
        // The unit arrays inside the copies are shared, which holds because `toggleUnit` replaces
        // them and doesn't edit them.
        if (filter.type === 'cascadeSelect')
          return [['buildDtoList', filter.buildDtoList.map(one => ({ ...one }))]]
        // Both keys of each range are given, even for a range in the cascade that isn't set.
        return filter.children.flatMap(range => settleRange(range, filter.unit))
      }),
  )
