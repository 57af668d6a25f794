/** What every drill-down page needs: its starting state, its period strip and the consultants behind a figure. */
import dayjs from 'dayjs'
import { getAuthorizedConsultants, getProjectConsultants } from '@/api/consultantApi'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { getQuantumTempCondition, type QuantumTempCondition } from '@/services/quantumStorage'
import { fieldCodeOf } from '@/utils/temp-condition'
import { quantumApi, type QuantumRequestName } from '../api/quantumApi'
import { DEFAULT_TIME_FIELD, wholeDays, type CardConfig } from './condition'
import { dateText, type BoardTimeParams, type DateTab } from './period'
import { staffJumpParams, type DetailParams } from './staffJump'

type Segment = QuantumTempCondition['tempCondition']

/**
 * Shared by all drill-down pages: a card sets it just before it opens its page, and it stays until
 * the next card does so. After a reload of the app it is an empty record again.
 */
let cardConfig: CardConfig = {}
export const setCardDetailConfig = (config: CardConfig) => void (cardConfig = config)
const getCardDetailConfig = () => cardConfig

export async function resolveDetailParams(query: Record<string, unknown> = {}): Promise<DetailParams> {
  // A valid staff jump decides everything, and the stored filter isn't read at all.
  const jump = staffJumpParams(query)
  if (jump) return jump
  const con = getQuantumTempCondition()
  const conditions = listOf(con.tempCondition?.conditions)
  // Without a stored range the page covers last year and this year so far under tab 4. On
  // 2024-03-17 that is 2023-01-01 00:00:00 to 2024-03-17 23:59:59.
  const hasRange = listOf(con.pdate).length > 0
  const [startTime, endTime] = hasRange ? con.pdate : wholeDays([`${dayjs().year() - 1}-01-01`, dateText()])
  // `hasShowHistory` is false only if the segment consists of a single condition on the default
  // time field; an empty segment gives true.
  return {
    timeParams: {
      dateType: hasRange ? con.ptabIndex : '4',
      startTime,
      endTime,
      timeType: con.ptimeType || DEFAULT_TIME_FIELD,
    },
    con,
    hasShowHistory: conditions.length !== 1 || conditions[0]?.fieldCode !== DEFAULT_TIME_FIELD,
    config: getCardDetailConfig(),
  }
}

export function buildTimeParams(
  current: Partial<BoardTimeParams>,
  type: DateTab,
  date: readonly string[],
): BoardTimeParams {
  const [startTime, endTime] = wholeDays(date)
  return { dateType: type.id, startTime, endTime, timeType: current.timeType || DEFAULT_TIME_FIELD }
}

/** Writes the period into the filter's time condition, in place. */
export function syncTimeCondition<T extends { tempCondition?: Segment }>(
  filter: T,
  time: BoardTimeParams,
): T {
  const segment = filter?.tempCondition
  if (!segment) return filter
  segment.conditions = listOf(segment.conditions)
  // Only `fieldCode` is compared here, unlike in `singleTimeConditionField`, so a condition that
  // spells it `filedCode` keeps its values.
  const condition = segment.conditions.find(one => one?.fieldCode === (time.timeType || DEFAULT_TIME_FIELD))
  if (condition) {
    condition.values = [time.startTime, time.endTime]
    delete condition.dynamicsTime
  }
  return filter
}

export interface PeriodColumn {
  startTime: string
  endTime: string
  [figure: string]: any
}

/**
 * Each side pages on its own, with its own offset and end, while both add to the one `content`.
 */
export interface ColumnPageState {
  left: { hasMore: boolean; offset: number }
  right: { hasMore: boolean; offset: number }
  /** Oldest first. */
  content: PeriodColumn[]
}

/** Writes into `conObj` before the caller can check for a newer period: give each period a new state. */
export async function loadColumnPage(
  name: QuantumRequestName,
  body: object,
  mode: 'init' | 'more' = 'init',
  side: 'left' | 'right' = 'left',
  conObj: ColumnPageState,
  lightIndex = 0,
) {
  try {
    const { data } = await quantumApi[name](body)
    // Nothing has been written up to here, so an empty answer, like a failed request, leaves the
    // columns and offsets as they were.
    if (!data) return undefined
    const { hasMore, offset, content } = data
    const columns = listOf<PeriodColumn>(content)
    Object.assign(conObj[side], { hasMore, offset })
    const old = mode === 'init' ? [] : conObj.content
    conObj.content = side === 'left' ? [...columns, ...old] : [...old, ...columns]
    // A first page highlights its newest column, the last one; with no columns the index is -1.
    if (mode === 'init') return { conObj, lightIndex: columns.length - 1 }
    // Columns added on the left push the highlighted one along: index 1 becomes 4 after three
    // arrive. Columns added on the right don't move it.
    return { conObj, lightIndex: lightIndex + (side === 'left' ? columns.length : 0) }
  } catch (error) {
    reportError('period strip', error)
    return undefined
  }
}

/**
 * The first format of a tab is applied to the start and the second, if there is one, to the end.
 * An unknown tab gives an empty label.
 */
const periodFormats: Record<string, string[]> = {
  0: ['M/D'],
  1: ['M/D', 'M/D'],
  2: ['YYYY/MM'],
  3: ['YYYY年'],
  4: ['YYYY/MM/DD', 'YYYY/MM/DD'],
}

export const formatPeriodLabel = (start: string, end: string, dateType: string) =>
  (periodFormats[dateType] ?? [])
    .map((format, index) => {
      const date = dayjs(index ? end : start)
      return date.isValid() ? date.format(format) : ''
    })
    .join('-')

export function singleTimeConditionField(segment?: Segment | null): string {
  const conditions = listOf(segment?.conditions)
  const code = conditions.length === 1 ? fieldCodeOf(conditions[0]) : ''
  return code === DEFAULT_TIME_FIELD || code === 'follow_time' ? code : ''
}

export const hasOnlyTimeCondition = (segment?: Segment | null) => Boolean(singleTimeConditionField(segment))

type Id = string | number | null
export interface DrillConsultants {
  oldConsultantUserIds: string[]
  authorizedConsultants: { userId?: Id; teamId?: Id }[]
}

/**
 * Empty ids are dropped before the conversion, since null would become the text "null". Converting
 * before the `Set` merges 1 and "1".
 */
export const uniqueIdStrings = (ids: readonly unknown[]) => [...new Set(ids.filter(Boolean).map(String))]

export async function loadDrillConsultants(): Promise<DrillConsultants> {
  try {
    // If either request fails, both lists come back empty, and the caller gets no rejection.
    const [project, authorized] = await Promise.all([getProjectConsultants(), getAuthorizedConsultants({})])
    return {
      oldConsultantUserIds: uniqueIdStrings(listOf(project.data).map(({ id }) => id)),
      authorizedConsultants: listOf(authorized.data),
    }
  } catch (error) {
    reportError('drill-down consultants', error)
    return { oldConsultantUserIds: [], authorizedConsultants: [] }
  }
}

export const teamConsultantIds = (consultants: DrillConsultants['authorizedConsultants'], teamId?: Id) =>
  teamId
    ? uniqueIdStrings(consultants.filter(one => String(one.teamId) === String(teamId)).map(one => one.userId))
    : []

/** `curClickType` 0: the total or a team was tapped; anything else: a staff row. */
export function resolveDrillUserIds({
  curClickType = 0,
  cardParams = {},
  oldConsultantUserIds = [],
  authorizedConsultants = [],
}: Partial<DrillConsultants> & {
  curClickType?: number
  cardParams?: { teamObj?: { teamId?: Id } | null; userId?: Id }
}): string[] {
  // A staff row without a user id gives an empty list and doesn't fall back to the total.
  if (curClickType !== 0) return uniqueIdStrings([cardParams.userId])
  const teamId = cardParams.teamObj?.teamId
  // A team is looked up among the authorized consultants, but the total uses the project's list.
  // Without a team id the tap counts as one on the total.
  return teamId ? teamConsultantIds(authorizedConsultants, teamId) : uniqueIdStrings(oldConsultantUserIds)
}
