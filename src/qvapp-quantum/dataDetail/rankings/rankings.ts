/** The full rankings behind the board's ranking cards. */
import { listOf } from '@/qv-base/http/dataOf'
import { formatRecentTime } from '@/utils/date'
import type { QuantumRequestName } from '../../api/quantumApi'
import { formatCredit, formatDecimal, formatStay, getSpecialVisitLabel } from '../../utils/format'
import type { RankColumn } from '../components/RankTable.vue'

export interface Ranking {
  title: string
  note?: string
  request: QuantumRequestName
  /** Returns the rows of a response; by default the response itself or its `list`. */
  rows?(data: any): any[] | null | undefined
  columns: RankColumn[]
  barKey?: string
  full?: number
  unranked?: boolean
}

export const rowsOf = ({ rows }: Ranking, data: any) =>
  listOf(rows ? rows(data) : Array.isArray(data) ? data : data?.list).filter(Boolean)

const formatRate = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0).toFixed(2)

const text = (head: string, field: string, otherwise = '-'): RankColumn => ({
  head,
  text: row => row[field] || otherwise,
})
const figure = (head: string, field: string, format = (value: any) => value, unit = ''): RankColumn => ({
  head,
  text: row => `${format(row[field] ?? 0)}${unit}`,
})
const byHits = (name: RankColumn, head: string) => ({
  columns: [name, figure(head, 'hitCount')],
  barKey: 'hitCount',
})

export const rankings = {
  lunexDeal: {
    title: '员工成交排名',
    request: 'lunexDealUserRank',
    rows: data => (Array.isArray(data) ? data : data?.ranks),
    columns: [
      { ...text('员工', 'userName'), kind: 'staff' },
      figure('成交量', 'dealCount'),
      figure('成交率', 'dealRate', formatRate, '%'),
    ],
  },
  lunexFocus: {
    title: '客户关注点排名',
    request: 'lunexFocusRank',
    ...byHits(text('关注点', 'focusPoint'), '命中人数'),
  },
  lunexUntraded: {
    title: '未成交原因排名',
    request: 'lunexUntradedReasonRank',
    ...byHits(text('未成交主因', 'untradedReason'), '命中次数'),
  },
  lunexSpecial: {
    title: '特殊接诊排名',
    request: 'lunexSpecialVisitRank',
    ...byHits({ head: '分类名称', text: row => getSpecialVisitLabel(row.specialCategory) }, '命中数量'),
  },
  lunexRisk: {
    title: '风险点排名',
    request: 'lunexRiskRank',
    ...byHits(text('风险点名称', 'riskPoint'), '触发次数'),
  },
  lunexPlan: {
    title: '变美计划分享点击情况',
    note: '默认展示前25条',
    request: 'lunexPlanExecutionDetail',
    unranked: true,
    columns: [
      text('顾客姓名', 'customerName'),
      text('点击昵称', 'clickNickname', '微信用户'),
      { ...text('点击头像', 'clickAvatar', ''), kind: 'picture' },
      figure('累计点击', 'clickCount', String, '次'),
      figure('累计停留', 'stayDurationSeconds', String, 's'),
      {
        head: '最新点击时间',
        text: row => formatRecentTime(row.latestClickTime, { checkSameYear: true }) || '-',
      },
      text('分享人', 'shareUserName'),
    ],
  },
  lunexPanke: {
    title: '盘客执行率',
    request: 'lunexPankeExecutionRank',
    rows: data => listOf(data).slice(0, 25),
    columns: [
      text('员工名称', 'userName'),
      figure('未成交盘客率', 'untradedPankeRate', formatDecimal, '%'),
      figure('已成交盘客率', 'tradedPankeRate', formatDecimal, '%'),
    ],
  },
  lunexRecording: {
    title: '录音执行排名',
    request: 'lunexRecordingExecutionRank',
    columns: [
      text('员工名称', 'userName'),
      figure('录音执行率', 'recordingRate', formatDecimal, '%'),
      figure('已录音', 'recordedCount'),
    ],
    barKey: 'recordingRate',
    full: 100,
  },
  goldenUsage: {
    title: '金句使用',
    request: 'lunexGoldenUsageRank',
    columns: [
      text('员工名称', 'userName'),
      figure('使用频次', 'accessCount'),
      figure('使用时长', 'durationSeconds', formatStay),
      figure('收藏金句数量', 'favoriteCount'),
    ],
  },
  vorclawUsage: {
    title: 'vorclaw 使用',
    request: 'vorclawUsageRank',
    columns: [
      text('员工姓名', 'userName'),
      figure('员工积分消耗', 'creditSpent', formatCredit),
      figure('员工点击次数', 'accessCount'),
      figure('员工对话轮次', 'conversationRounds'),
    ],
  },
} satisfies Record<string, Ranking>
