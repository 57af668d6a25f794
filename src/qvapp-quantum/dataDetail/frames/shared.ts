/** Pieces that several frame pages have in common. */
import { recordsOf } from '@/utils/looseFields'
import type { DrillState, DrillTeam, Fact, StaffRow } from '../drillSpec'
import type { Tab } from '../enum'

/** Team cards from the fields that hold the figure and, if any, its share. */
export const teamCards = (teams: unknown, figure: string, share?: string): DrillTeam[] =>
  recordsOf(teams).map(team => ({
    ...team,
    title: team.teamName,
    num: team[figure] ?? null,
    ...(share && { showPercent: true, percentNum: team[share] }),
  }))

export const consultantRows = (data: any) =>
  recordsOf(data?.consultants).map(row => ({ ...row, avatar: row.userAvatar }))

export const countAndShare = (label: string, { count, rate }: StaffRow): Fact[] => [
  [label, count ?? 0],
  ['占比', `${rate ?? 0}%`],
]

export const wholeSelection = ({ cardParams }: DrillState) => ({ ...cardParams })

export const withTeamName = (title: string, { cardParams }: DrillState) =>
  [title, cardParams.teamObj.title].filter(Boolean).join(' / ')

export const countTabs = (timesId: string): Tab[] => [
  { id: 'customer_num', name: '人' },
  { id: timesId, name: '次' },
]
