import { listOf } from '@/qv-base/http/dataOf'
import { formatDate } from '@/utils/date'
import type { TeamMember } from './api/records'

interface Team<Member> {
  name?: string
  teamName?: string
  userSet?: Member[] | null
}

/** The teams of a chooser, and a last one for everybody who is in none. A project without teams has only that one. */
export function choosableTeams<Member extends Pick<TeamMember, 'saleId'>, T extends Team<Member>>(
  people?: { team?: T[] | null; userSet?: Member[] | null } | null,
) {
  const teams = listOf(people?.team).map(team => ({ ...team, userSet: listOf<Member>(team.userSet) }))
  const members = new Set(teams.flatMap(team => team.userSet.map(({ saleId }) => String(saleId))))
  const others = listOf<Member>(people?.userSet).filter(({ saleId }) => !members.has(String(saleId)))
  if (teams.length && !others.length) return teams
  return [...teams, { name: teams.length ? '未分组' : '', userSet: others } as (typeof teams)[number]]
}

/** Duty states by `saleSchedualStatus`, as props of `QvTag`. */
export const saleReceptionMap: Record<
  string,
  { text: string; textColor: string; bgColor: string } | undefined
> = {
  0: { text: '空闲', textColor: '#0D59D2', bgColor: '#EAEFFE' },
  1: { text: '接待中', textColor: '#3AA58A', bgColor: '#DAF5EE' },
  2: { text: '未排班', textColor: '#CC8C33', bgColor: '#FFEFD9' },
  3: { text: '锁定', textColor: '#C23A30', bgColor: '#FCDBD8' },
  4: { text: '未签到', textColor: '#69718A', bgColor: '#EFF0F5' },
}

export const saleTypeNames: Record<string, string | undefined> = {
  0: '归属顾问',
  1: '指定顾问',
  2: '轮班顾问',
}

/** A time text keeps its own precision; some servers send ms. */
export function signText({
  signStatus,
  signTime,
}: {
  signStatus?: boolean
  signTime?: string | number | null
}) {
  if (!signStatus) return '未签到'
  const time = String(signTime ?? '').split(' ')[1] ?? formatDate(signTime, 'HH:mm:ss')
  return `已签到 ${time}`.trim()
}
