import { openPage } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { singleTimeConditionField } from '../../utils/detail'
import type { DrillCard, DrillSpec, DrillTap } from '../drillSpec'
import {
  goCustomer,
  inDevelopmentText,
  initUserIds,
  isOfGroups,
  notYetText,
  valueCondition,
} from '../drillThrough'
import { visitTypeCodesEnum, visitTypeEnum } from '../enum'
import { cardListPage, listAddress } from '../ruleDrill'
import { countTabs, teamCards, wholeSelection, withTeamName } from './shared'

const kindFields = {
  first: 'firstVisit',
  second: 'secondVisit',
  third_more: 'manyVisit',
  special: 'specialVisit',
} as const

/** The list of receptions can be filtered by visit time and staff only. */
function goSpecialVisits(tap: DrillTap): string | void {
  const { hasShowHistory, customerParam, config, timeParams } = tap.scope
  if (hasShowHistory) {
    const isByFollowTime = singleTimeConditionField(customerParam.tempCondition) === 'follow_time'
    return isByFollowTime && config.dimension === 'customer_num' ? inDevelopmentText : ` ${notYetText}`
  }
  if (isOfGroups(tap)) return notYetText
  const { startTime, endTime } = timeParams
  const majorUserIdsStr = initUserIds(tap).join('、')
  void openPage(listAddress(cardListPage, { startTime, endTime, majorUserIdsStr, visitSpecial: 1 }))
}

export const visitCount: DrillSpec = {
  tabs: countTabs('visit_times'),
  refuseTab: (id, { visitTypes }) =>
    id === 'customer_num' && String(visitTypes) === 'special'
      ? '只有特殊来访时，不能查看来访维度'
      : undefined,
  reset({ config }) {
    config.visitType = ''
    return { visitType: '', dimension: config.dimension }
  },
  params: wholeSelection,
  skeleton: { large: 1, middle: 3, teams: 3 },

  async loadCards({ scope, cardParams }) {
    const figures = (await scope.ask('dataVisit', cardParams))?.visitNumberDTO ?? {}
    const { visitTypes, dimension } = scope.config
    const kinds = Object.entries(kindFields).filter(
      ([kind]) => listOf(visitTypes).includes(kind) && (kind !== 'special' || dimension !== 'customer_num'),
    )
    return [
      { row: 'large', title: '到访客户数', field: 'visitType', value: '', num: figures.totalVisit ?? null },
      ...kinds.map(([value, name]): DrillCard => ({
        row: 'middle',
        title: visitTypeEnum[value],
        field: 'visitType',
        value,
        num: figures[name] ?? null,
      })),
    ]
  },
  choose({ value }, { scope, cardParams }) {
    cardParams.visitType = scope.config.visitType = value
  },
  teams: { name: 'getVisitTeamApi', read: data => teamCards(data?.teams, 'value'), isAbortable: true },
  strip: {
    name: 'getVisitTimeApi',
    title: state => withTeamName(visitTypeEnum[state.cardParams.visitType], state),
    column: ({ value }) => ({ count: value }),
  },
  staff: {
    name: 'getVisitUserApi',
    rows: data => data?.ranks,
    figure: 'value',
    facts: (row, { cardParams }) => [[visitTypeEnum[cardParams.visitType], row.value ?? 0]],
  },
  drill(tap) {
    const { visitType } = tap.cardParams
    if (visitType === 'special') return goSpecialVisits(tap)
    return goCustomer(tap, valueCondition('visit_status', '来访阶段', visitTypeCodesEnum[visitType]))
  },
}
