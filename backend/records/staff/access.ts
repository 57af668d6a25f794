/*
 * Decides whose staff details a caller may read, cuts lists into pages by cursor, and turns a
 * named period into a time window. `requireStaff` yields the person only after both of its checks.
 * Windows hold times as text, which `within` compares as they stand.
 */
import { type Call, refuse } from '#backend/server/service'
import { dayAt, stamp } from '#backend/world/time'

export const staffPath = '/staff/app/sales-center/staff'
export const detailPath = `${staffPath}/:userId/detail`

/** Managers see everybody; others only themselves. */
export function requireStaff({ world, user, session, params }: Call, id = params.userId) {
  const person = world.people.find(id) ?? refuse('404', '员工不存在')
  if (person.id !== user.id && !world.people.manages(user, session.estateId))
    refuse('403', '无权查看该员工详情')
  return person
}

export function cursorPage<T extends { id: string }>(
  all: T[],
  asked: { cursorId?: string; pageSize?: unknown },
  timeOf: (item: T) => string,
) {
  // A missing or unknown cursor gives -1 + 1 = 0, so paging starts from the top.
  const start = all.findIndex(({ id }) => id === asked.cursorId) + 1
  const items = all.slice(start, start + (Number(asked.pageSize) || 20))
  // Set only when items remain after this page, so the last page carries no next cursor.
  const last = start + items.length < all.length ? items.at(-1) : undefined
  return { items, hasMore: !!last, nextCursorTime: last && timeOf(last), nextCursorId: last?.id }
}

const periodDays: Record<string, number> = { LAST_7_DAYS: 7, LAST_30_DAYS: 30, LAST_90_DAYS: 90, ALL: 400 }

/**
 * Explicit times win over the period. Today counts as a day: `LAST_7_DAYS` starts at `dayAt(-6,
 * '00:00')`. An unknown period name is treated as 30 days.
 */
export function windowOf({ period = 'LAST_30_DAYS', ...asked }: Record<string, string>) {
  const cutoffTime = asked.cutoffTime ?? stamp()
  const isCustom = period === 'CUSTOM'
  return {
    period,
    startTime:
      asked.startTime ??
      (isCustom ? `${asked.startDate} 00:00:00` : dayAt(1 - (periodDays[period] ?? 30), '00:00')),
    endTime: asked.endTime ?? (isCustom ? `${asked.endDate} 23:59:59` : cutoffTime),
    cutoffTime,
  }
}
export type Window = ReturnType<typeof windowOf>
/**
 * Both ends are inclusive. Comparing text works only while all times share one fixed-width format,
 * largest unit first.
 */
export const within = (window: Window, time: string) => time >= window.startTime && time <= window.endTime
