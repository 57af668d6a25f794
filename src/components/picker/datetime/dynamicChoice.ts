import { dynamicTimeTypes, type DynamicTimeType } from '@/utils/dynamicTime'

/** A row of relative time: a fixed period, the last N days or the next N days. */
export interface DynamicTimeOption {
  label: string
  type: 1 | 2 | 3
  /** N. */
  variable?: number | string
  /** The days it stands for today. */
  value: string[]
  check: boolean
  timeType: DynamicTimeType
  loading?: boolean
}

/** What pages keep of a relative choice. */
export interface DynamicTimeChoice {
  value: string[]
  item: Partial<DynamicTimeOption>
}

/** A stored choice, a stored rule, or nothing yet. */
export interface DynamicTimeValue {
  value?: string[]
  item?: Partial<DynamicTimeOption>
  /** Neither a relative time nor fixed days were chosen before. */
  first?: boolean
  timeType?: DynamicTimeType
  variable?: number | string
  currentTab?: number | string
}

const counted: Partial<Record<DynamicTimeType, 2 | 3>> = { LAST: 2, FUTURE: 3 }

export const dynamicTimeOptions = (): DynamicTimeOption[] =>
  Object.values(dynamicTimeTypes).map(({ label, value }) => ({
    label,
    type: counted[value] ?? 1,
    ...(value in counted && { variable: 1 }),
    value: [],
    check: false,
    timeType: value,
  }))

export const isCounted = (option: Pick<DynamicTimeOption, 'type'>) => option.type !== 1
export const isCountOk = (count: unknown) => Number(count) >= 1 && Number(count) <= 500

/** The fields to lay over a row when the panel opens, and which row; nothing: the rows stay as they are. */
export function startingChoice(value: DynamicTimeValue | undefined): Partial<DynamicTimeOption> | undefined {
  if (!value) return undefined
  if (value.item) return value.value?.length ? { ...value.item } : { timeType: 'LAST' }
  if (value.currentTab === undefined || !value.timeType) return undefined
  return { timeType: value.timeType, ...(value.variable && { variable: value.variable }) }
}

export const hasDynamicTime = (value: DynamicTimeValue | undefined) =>
  !!value?.value?.length || value?.currentTab !== undefined
