import {
  firstList,
  type LooseRecord,
  recordOf,
  textOf,
  isEmpty,
  recordsOf,
  numberOf,
} from '@/utils/looseFields'
import type { StatFigure } from './statAnswers'
import { figureCard, type MetricSummary, type RankRow, type StatChartPoint } from './statFigures'

export interface ChannelRankRow extends RankRow {
  dimensionType?: string
  dimensionId?: string
  repChannelId?: string
  teamId?: string
  agentId?: string
  compId?: string
  compPersonnelId?: string
  phone?: string
  role?: string
}

export function mapChannelSummary(answer: LooseRecord, tabTitle: string): MetricSummary {
  const total = recordOf(answer.total)
  const card = (id: string, source: unknown, fallback: string) => {
    const figure: StatFigure = recordOf(source)
    return { id, ...figureCard(figure.title || fallback, figure.value, figure) }
  }
  return {
    ...figureCard(textOf(total.title || total.groundTitleName).trim() || tabTitle, total.value, total),
    metrics: [
      card('public', answer.people, '全民营销'),
      card('agency', answer.agency, '中介机构'),
      card('self', answer.self, '自渠推荐'),
    ],
  }
}

const headRole = ({ compType }: LooseRecord) =>
  !isEmpty(compType) && Number(compType) === 0 ? '机构负责人' : ''
const channelRow = (row: LooseRecord) => ({
  id: row.repChannelId,
  repChannelId: row.repChannelId,
  name: row.identityName || row.agencyName,
})

const rankKinds = {
  unified: ({ dimensionType, dimensionId, dimensionName }) => ({
    id: `${textOf(dimensionType)}-${textOf(dimensionId)}`,
    dimensionType,
    dimensionId,
    repChannelId: ['IDENTITY', 'AGENCY'].includes(dimensionType) ? dimensionId : '',
    teamId: dimensionType === 'SELF_TEAM' ? dimensionId : '',
    name: dimensionName,
  }),
  peopleIdentity: channelRow,
  agency: channelRow,
  peopleAgent: ({ agentId, agentName, agentPhone, identityChanged }) => ({
    id: agentId,
    agentId,
    name: agentName,
    phone: agentPhone,
    role: identityChanged ? '身份已变更' : '',
  }),
  agencyCompany: row => ({
    id: `${textOf(row.compType)}-${textOf(row.compId)}`,
    compId: row.compId,
    name: row.companyName,
    role: headRole(row),
  }),
  agencyPersonnel: row => ({
    id: row.compPersonnelId || row.compId,
    compPersonnelId: row.compPersonnelId,
    compId: row.compId,
    name: row.personnelName || row.companyName,
    role: row.roleName || headRole(row),
  }),
  selfTeam: ({ teamId, teamName }) => ({ id: teamId, teamId, name: teamName }),
  selfAgent: ({ agentId, agentName, roleName, teamName }) => ({
    id: agentId,
    agentId,
    name: agentName,
    role: roleName,
    teamName,
  }),
} satisfies Record<string, (row: LooseRecord) => LooseRecord>

export type ChannelRankKind = keyof typeof rankKinds

export const mapChannelRanks = (answer: unknown, kind: ChannelRankKind): ChannelRankRow[] =>
  recordsOf(firstList(answer, 'list', 'data', 'records') ?? answer).map((row, at) => {
    const texts = Object.entries(rankKinds[kind](row)).map(([key, value]) => [key, textOf(value)])
    return { ...Object.fromEntries(texts), rank: at + 1, value: row.value ?? 0 }
  })

/** Only the latest cycle leads to a funnel. */
export function asChannelPoints(points: StatChartPoint[], unit: unknown): StatChartPoint[] {
  const latest = Math.max(...points.map(point => Number(point.endTime)))
  return points.map(point => ({
    ...point,
    displayValue: unit === 'PERCENT' ? `${numberOf(point.value).toFixed(2)}%` : textOf(point.value),
    drillable: Number(point.endTime) === latest,
  }))
}
