/** Who is on duty, and who can take a visitor. */
import type { ConsultantRow } from '@/qvapp-vrz/util/api/visitRecords'
import { teams } from '../../world/organisation'
import { people, type Person } from '../../world/people'
import { chance } from '../../world/random'
import { deskVisits } from '../../world/sales/deskVisits'
import { stamp, toMinute } from '../../world/time'

const today = () => stamp().slice(0, 10)

/** To the minute; empty when the consultant did not sign in. Earlier days are the same on every call. */
export function signTimeOf(estateId: string, person: Person, day = today()) {
  if (day >= today()) return (day === today() && toMinute(deskVisits.signIns(estateId).get(person.id))) || ''
  const luck = chance(Number(day.replace(/-/g, '')) * 31 + Number(person.id) * 7919)
  return luck.is(0.82) ? `${day} 08:${luck.between(20, 59)}` : ''
}

export const matchesPerson = ({ name, phone }: Person, keyword = '') =>
  name.includes(keyword) || phone.includes(keyword)

export function consultantRows(estateId: string, keyword?: string): ConsultantRow[] {
  const day = today()
  // A reception that runs past midnight still keeps the consultant busy.
  const todays = deskVisits
    .ofEstate(estateId)
    .filter(({ visit }) => visit && (!visit.endTime || visit.startTime >= day))
  return people
    .consultants(estateId)
    .filter(person => matchesPerson(person, keyword))
    .map(person => {
      const own = todays.filter(one => one.consultantId === person.id)
      const signTime = signTimeOf(estateId, person)
      const isReceiving = own.some(one => !one.visit!.endTime)
      return {
        saleId: person.saleId,
        name: person.name,
        phone: person.phone,
        avatar: person.avatar.url,
        saleType: 1,
        saleSchedualStatus: signTime ? Number(isReceiving) : 4,
        signStatus: !!signTime,
        signTime,
        todayReceiveCount: own.length,
        enableReceive: !!signTime,
        enableModify: true,
        trueUnableReason: signTime ? (isReceiving ? '接待中' : '') : '未签到',
      }
    })
}

/** The project's teams with their members among `rows`, and the rows that belong to no team. */
export function byTeam<T extends { saleId: string }>(estateId: string, rows: T[]) {
  const team = teams
    .filter(one => one.estateId === estateId)
    .map(({ id, name }) => ({
      saleTeamId: id,
      name,
      userSet: rows.filter(({ saleId }) => {
        const person = people.bySale(saleId)
        return person && people.teamIn(person, estateId)?.id === id
      }),
    }))
  return { team, userSet: rows.filter(row => !team.some(one => one.userSet.includes(row))) }
}

/** The same, with a group for those without a team. */
export function allTeams<T extends { saleId: string }>(estateId: string, rows: T[]) {
  const { team, userSet } = byTeam(estateId, rows)
  return team.length && userSet.length ? [...team, { saleTeamId: '0', name: '未分组', userSet }] : team
}
