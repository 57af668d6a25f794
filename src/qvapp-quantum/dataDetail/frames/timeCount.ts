import { listOf } from '@/qv-base/http/dataOf'
import { recordsOf } from '@/utils/looseFields'
import { DEFAULT_TIME_FIELD } from '../../utils/condition'
import type { DrillCard, DrillSpec } from '../drillSpec'
import {
  historyConditions,
  notYetText,
  openCustomers,
  periodCondition,
  replacedUserField,
  userCondition,
  valueCondition,
} from '../drillThrough'
import { receptionDurationEnum } from '../enum'
import { canDrillDownByRule, drillDownBlockedMessage, goAudio } from '../ruleDrill'
import { teamCards, wholeSelection } from './shared'

type Bucket = DrillCard & { start: number; end: number }

const visitsAndRateLabel = '来访数/占比'
const visitsAndRate = ({ visitNum, visitRate }: any) => `${visitNum ?? 0}/${visitRate ?? 0}%`

export const timeCount: DrillSpec = {
  reset: () => ({ duration: '', start: 0, end: 30 }),
  params: wholeSelection,
  skeleton: { large: 1, middle: 4, teams: 3 },

  async loadCards({ scope }) {
    const [total, buckets] = await Promise.all([scope.ask('avgStat'), scope.ask('visitTimerStat')])
    return [
      {
        row: 'large',
        title: '平均接待时长',
        num: total?.avgVisitTimer ?? null,
        showUnit: true,
        unitType: 'min',
        showSign: true,
        signLabel: '行业标杆',
        signNum: total?.variance == null ? null : `${total.variance}分钟`,
      },
      ...recordsOf(buckets).map(({ start, end, visitNum, visitRate }): Bucket => {
        const title = `${start ?? ''}-${end ?? ''}分钟`
        const figures = { num: visitNum ?? null, showPercent: true, percentNum: visitRate }
        return { row: 'middle', title, field: 'duration', value: title, start, end, ...figures }
      }),
    ]
  },
  choose(card, { cardParams }) {
    const { value, start, end } = card as Bucket
    Object.assign(cardParams, { duration: value, start, end })
  },
  teams: {
    name: 'getTimeTeamApi',
    read: teams =>
      teamCards(teams, 'visitNum', 'visitRate').map(team => ({ ...team, userIds: listOf(team.userIds) })),
  },
  strip: {
    name: 'getTimeTimeApi',
    title: ({ cardParams }) => cardParams.duration,
    caption: visitsAndRateLabel,
    column: item => ({ count: item.visitNum, label: visitsAndRate(item) }),
  },
  staff: {
    name: 'getTimeUserApi',
    rows: rows => rows,
    figure: 'visitNum',
    facts: (row, { cardParams }) => [[cardParams.duration], [visitsAndRateLabel, visitsAndRate(row)]],
  },

  drill(tap) {
    const { config, hasShowHistory, timeParams } = tap.scope
    if (!canDrillDownByRule(config)) return drillDownBlockedMessage
    if (config.visitType && config.visitType !== 'all') return '请选择全部来访阶段后再穿透'
    const { duration, start, end } = tap.cardParams
    const isLongest = timeParams.timeType === DEFAULT_TIME_FIELD && Number(start) >= 120
    const code = isLongest ? '4' : receptionDurationEnum[duration]
    if (hasShowHistory || !code) return notYetText

    if (config.dimension === 'customer')
      openCustomers(tap, [
        ...historyConditions([DEFAULT_TIME_FIELD, 'duration_type', ...replacedUserField(tap)]),
        periodCondition(tap, DEFAULT_TIME_FIELD),
        valueCondition('duration_type', '平均接待时长', [code]),
        userCondition(tap.userIds),
      ])
    // A visit without a recording has no length and would fall into the first bucket.
    const isShortest = Number(start) === 0 && Number(end) === 30
    if (config.dimension === 'visit')
      return goAudio(tap, { visitTimerStr: `${start}、${end}`, ...(isShortest && { hasAudio: true }) })
  },
}
