/** Turns rows into figures, and splits them by staff and team. */
import { world } from '#backend/world'
import type { Scope } from './scope'

type Owned = { userId: string }
export type Valued = Owned & { value: number }

export const round = (value: number, digits = 1) => Number(value.toFixed(digits))
export const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)
export const percent = (part: number, whole: number) => (whole ? round((100 * part) / whole) : 0)
export const wholePercent = (part: number, whole: number) => Math.round(whole ? (100 * part) / whole : 0)
/** The change in percent; 0 when there is nothing to compare with. */
export const change = (now: number, before: number) => percent(now - before, before)
export const mean = (rows: Valued[]) =>
  rows.length ? round(sum(rows.map(row => row.value)) / rows.length) : 0

/** Every consultant of the scope, with their rows. */
export const byStaff = <T extends Owned>(scope: Scope, rows: T[]) =>
  scope.userIds.map(userId => {
    const person = world.people.get(userId)
    const team = world.people.teamIn(person, scope.estateId)
    const staff = {
      userId,
      userName: person.name,
      avatar: person.avatar,
      teamId: team?.id ?? '',
      teamName: team?.name ?? '',
    }
    return { staff, rows: rows.filter(row => row.userId === userId) }
  })

export function byTeam<T extends Owned>(scope: Scope, rows: T[]) {
  const teamOf = (userId: string) => world.people.teamIn(world.people.get(userId), scope.estateId)?.id
  return world.teams.flatMap(({ id, name }) => {
    const userIds = scope.userIds.filter(userId => teamOf(userId) === id)
    if (!userIds.length) return []
    return {
      team: { teamId: id, teamName: name, userIds },
      rows: rows.filter(row => userIds.includes(row.userId)),
    }
  })
}

/** The consultants who have rows, by their mean; `order` "worst" puts the lowest first. */
export const staffMeans = (scope: Scope, rows: Valued[], order = 'best') =>
  byStaff(scope, rows)
    .filter(one => one.rows.length)
    .map(one => ({ ...one.staff, value: mean(one.rows) }))
    .sort((a, b) => (order === 'worst' ? a.value - b.value : b.value - a.value))

/** The gap between the best and the worst consultant, as a share of the overall mean. */
export function variance(scope: Scope, rows: Valued[]) {
  const values = staffMeans(scope, rows).map(({ value }) => value)
  return mean(rows) ? round((values[0] - values.at(-1)!) / mean(rows), 2) : 0
}

/** Rows grouped by their names, the largest group first. */
export function ranked<T>(rows: T[], namesOf: (row: T) => string | string[]) {
  const groups = new Map<string, T[]>()
  for (const row of rows)
    for (const name of ([] as string[]).concat(namesOf(row))) {
      if (!groups.has(name)) groups.set(name, [])
      groups.get(name)!.push(row)
    }
  return [...groups].map(([name, rows]) => ({ name, rows })).sort((a, b) => b.rows.length - a.rows.length)
}
