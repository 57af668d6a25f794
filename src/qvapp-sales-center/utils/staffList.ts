/*
 * Checks the answers behind a staff list and derives what its cards show about a running
 * recording. Cards arrive in two steps: a page brings them as PENDING, then a second answer,
 * looked up by user id, is merged over each of them. The merge stamps the reported duration with
 * the current time, and the recording text later adds the seconds passed since that stamp.
 */
import type { SortOption, StaffCard, TeamOption } from '@/api/staff-list-api'
import { listOf } from '@/qv-base/http/dataOf'
import { toTimestampMs } from '@/utils/date'
import { formatDuration, formatElapsed } from '@/utils/duration'
import { normalizePositiveId } from '@/utils/ids'
import { isBlank } from '@/utils/looseFields'
import { buildQuery } from '@/utils/query'
import { check, isNumber, type Raw } from './checks'
import { timeLabel } from './display'

/**
 * The duration is in whole seconds, while the stamp is in milliseconds like the now values it is
 * compared with.
 */
export interface RecordingSync {
  durationSeconds: number
  syncedAt: number
}
export type ListedCard = StaffCard & { sync?: RecordingSync }

export const defaultSortOption: SortOption = {
  code: 'latest_activity_time',
  label: '最新动态时间',
  valueType: 'datetime',
  defaultOrder: 'desc',
}

const isUnique = (ids: unknown[]) => new Set(ids).size === ids.length

export function validateListOptions(answer: Raw): { teams: TeamOption[]; sortOptions: SortOption[] } {
  check(Array.isArray(answer?.teams), '团队选项格式异常')
  const ids = (answer.teams as Raw[]).map(team => team?.teamId)
  // The teams are returned as received, so their ids must already be in normalized form, besides
  // being unique.
  check(ids.every(id => id && id === normalizePositiveId(id)) && isUnique(ids), '团队选项格式异常')
  // Options without a code are dropped. The default is put in front if the server omits it, so the
  // result is never empty.
  const sortOptions = listOf(answer.sortOptions).filter(option => option?.code)
  return {
    teams: answer.teams,
    sortOptions: sortOptions.some(({ code }) => code === defaultSortOption.code)
      ? sortOptions
      : [defaultSortOption, ...sortOptions],
  }
}

export function validateStaffPage(answer: Raw, pageNum: number): { content: StaffCard[]; total: number } {
  const message = '员工列表加载失败'
  check(Array.isArray(answer?.list) && Number(answer.pageNum ?? pageNum) === pageNum, message)
  // A missing total becomes NaN and fails the check below, where Number(null) would have passed as
  // 0.
  const total = Number(answer.total ?? NaN)
  const content = (answer.list as Raw[]).map(item => ({ ...item, userId: normalizePositiveId(item?.userId) }))
  // Duplicate users within one page are rejected, since later steps look cards up by user id.
  check(Number.isSafeInteger(total) && total >= 0 && isUnique(content.map(card => card.userId)), message)
  check(
    content.every(card => card.userId && card.cardDataStatus === 'PENDING' && Array.isArray(card.metrics)),
    message,
  )
  return { content, total }
}

export function validateCardData(items: Raw[], userIds: string[]): Map<string | null, StaffCard> {
  const byId = new Map(items.map(item => [normalizePositiveId(item?.userId), item]))
  const isComplete = userIds.every(
    id => byId.get(id)?.cardDataStatus === 'AVAILABLE' && Array.isArray(byId.get(id).metrics),
  )
  // With every requested id found, equal lengths rule out extra and duplicate items, provided
  // userIds itself has no duplicates.
  check(isComplete && items.length === userIds.length, '员工卡片数据格式异常')
  return byId
}

/**
 * The new data overrides the card, except for id, name, team and avatar, which stay as the list
 * gave them.
 */
export function mergeStaffCardData(card: ListedCard, item: StaffCard, now: number): ListedCard {
  const { userId, name, teamName, avatar } = card
  const merged = {
    ...card,
    ...item,
    userId,
    name,
    teamName,
    avatar,
    // These figures may come without the device, which the list has reported.
    onlineStatus: item.onlineStatus ?? card.onlineStatus,
    electricity: item.electricity ?? card.electricity,
    cardDataStatus: 'AVAILABLE' as const,
  }
  // When the card is not recording or has no duration, sync is set to undefined, which also clears
  // a stamp from an earlier merge.
  const isSynced = merged.recording && isNumber(item.recordingDurationSeconds)
  return {
    ...merged,
    sync: isSynced
      ? { durationSeconds: Math.max(0, Math.floor(Number(item.recordingDurationSeconds))), syncedAt: now }
      : undefined,
  }
}

function parseTimeToMs(value: unknown): number | null {
  if (isBlank(value)) return null
  // Numbers below 1e12 are read as seconds: 1700000000 becomes 1700000000000, while larger ones
  // already count as milliseconds.
  if (isNumber(value)) return Number(value) < 1e12 ? Number(value) * 1000 : Number(value)
  return toTimestampMs(value) || null
}

export function recordingElapsedText(
  card: Partial<StaffCard>,
  sync: RecordingSync | undefined,
  now: number,
): string {
  const start = parseTimeToMs(card.recordingStartTime)
  // Keeps the server text up to its first 已录制 and discards the duration after it, which is
  // computed afresh below.
  const own = /^.*?已录制/.exec(card.recordingText ?? '')?.[0]
  const prefix = own ? `${own} ` : start ? `${timeLabel(start)}开启录音，已录制 ` : '已录制 '
  // A known start time takes precedence over the synced duration.
  if (start) return prefix + formatElapsed(start, { now }).text
  if (!sync) return card.recordingText || '录音中'
  // A duration of 90 synced 5.5 seconds ago shows 95 seconds. A clock set back adds 0 instead of
  // reducing it.
  return prefix + formatDuration(sync.durationSeconds + Math.max(0, Math.floor((now - sync.syncedAt) / 1000)))
}

export function recordingVisitIds(card: Partial<StaffCard>) {
  // The detail ids are used only as a complete pair; if one is missing, both come from the other
  // two fields, so the sources are never mixed.
  const detail = [card.recordingDetailVisitId, card.recordingDetailVirtuallyVisitId].map(normalizePositiveId)
  const [visitId, virtualId] = detail.every(Boolean)
    ? detail
    : [card.recordingVisitId, card.recordingVirtuallyVisitId].map(normalizePositiveId)
  return {
    visitId,
    virtualId,
    customerId: normalizePositiveId(card.recordingCustomerId),
    vorId: normalizePositiveId(card.recordingVorId) ?? normalizePositiveId(card.recordingCustomerVorId),
  }
}

/**
 * Without both visit ids there is no page to open, and the route is an empty string.
 */
export const buildReceptionRecordingRoute = ({
  visitId,
  virtualId,
  vorId,
}: ReturnType<typeof recordingVisitIds>) =>
  visitId && virtualId
    ? `/pages/voice-detail/index?${buildQuery({ sourceType: 4, visitId, virtualId, vorId: vorId ?? undefined, needCustomerAuth: 0 })}`
    : ''
