/*
 * Decides whose data a user may ask about and describes those people as scopes. visibleStaff sets
 * the limit, allowedScopes turns it into a list to choose from, and staffInScope goes the other
 * way, from a run's chosen scope back to people. Team and employee scopes both carry employee_ids,
 * so code that reads a scope need not know its type.
 */
import type { Call } from '#backend/server/service'
import { teams } from '#backend/world/organisation'
import { people, type Person } from '#backend/world/people'
import type { Fields } from './conversations'

export const employeeScope = ({ id, name }: Person) => ({
  type: 'employee',
  employee_id: id,
  employee_ids: [id],
  employee_name: name,
})

/** Managers may ask about every consultant of the project, others only about themselves. */
export const visibleStaff = ({ world, user, session }: Call) =>
  world.people.manages(user, session.estateId) ? world.people.consultants(session.estateId) : [user]

export function allowedScopes(call: Call): Fields[] {
  const staff = visibleStaff(call)
  const teamScope = (team_id: string, team_name: string, members: Person[]) => ({
    type: 'team',
    team_id,
    team_name,
    employee_ids: members.map(({ id }) => id),
    employee_count: members.length,
  })
  const groups = teams
    .filter(team => team.estateId === call.session.estateId)
    .map(team =>
      teamScope(
        team.id,
        team.name,
        staff.filter(person => people.teamIn(person, call.session.estateId) === team),
      ),
    )
  // Somebody who sees one person gets no team scopes, just that person's own.
  const teamScopes = staff.length > 1 ? [teamScope('all', '全部团队', staff), ...groups] : []
  return [...teamScopes, ...staff.map(employeeScope)]
}

/** The people of a run's scope; none when the scope names somebody the user may not see. */
export function staffInScope({ world, user, session }: Call, context: Fields): Person[] {
  const ids: string[] = context.active_scope?.employee_ids ?? []
  // One foreign id rejects the whole list for a non-manager, not just that id. A missing scope
  // passes as an empty list and yields nobody.
  const isAllowed = world.people.manages(user, session.estateId) || ids.every(id => id === user.id)
  return isAllowed ? ids.flatMap(id => world.people.find(id) ?? []) : []
}
