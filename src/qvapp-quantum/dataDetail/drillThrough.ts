/** From a figure to the customers behind it. */
import { listOf } from '@/qv-base/http/dataOf'
import { getDrillHistory, setTempGroupInfo } from '@/qvapp-customer/utils/storage'
import { openTemporaryGroup } from '@/qvapp-customer/utils/openTemporaryGroup'
import { buildTempConditionFromHistory } from '@/qvapp-customer/utils/utils'
import { normalizeTempConditions, type TempGroupCondition, fieldCodeOf } from '@/utils/temp-condition'
import { DEFAULT_TIME_FIELD, timeCondition } from '../utils/condition'
import { hasOnlyTimeCondition } from '../utils/detail'
import type { DrillTap } from './drillSpec'

export const notYetText = '暂不支持穿透，敬请期待'
export const inDevelopmentText = '暂不支持穿透，功能开发中，敬请期待'

export const valueCondition = (
  fieldCode: string,
  fieldName: string,
  values: string[],
): TempGroupCondition => ({
  fieldCode,
  fieldName,
  fieldFormat: 2,
  isChange: true,
  values,
})
export const userCondition = (userIds: string[]) => valueCondition('user_id', '销售顾问筛选', userIds)
export const periodCondition = (
  { scope }: DrillTap,
  field = scope.timeParams.timeType || DEFAULT_TIME_FIELD,
) => timeCondition(field, [scope.timeParams.startTime, scope.timeParams.endTime])

/** The staff that the list is narrowed to; none for the whole project. */
export function initUserIds({ scope, cardParams, tappedUserId, userIds }: DrillTap): string[] {
  if (tappedUserId) return userIds
  // After a jump from the staff centre, a chosen team's figures still count that one person.
  return scope.drillRequestParams?.userListIds ?? (cardParams.teamObj.teamId ? userIds : [])
}

const groupIdsOf = ({ scope }: Pick<DrillTap, 'scope'>) => listOf(scope.customerParam.tempCondition?.groupIds)

/** Only the customer list can be narrowed to the board's customer groups. */
export const isOfGroups = (tap: DrillTap) => groupIdsOf(tap).some(id => String(id) !== '0')

/** Opens those customers of the board's groups who meet the conditions. */
export function openCustomers(tap: Pick<DrillTap, 'scope'>, conditions: TempGroupCondition[]) {
  const groupIds = groupIdsOf(tap).length ? groupIdsOf(tap) : ['0']
  setTempGroupInfo({
    groupId: tap.scope.customerParam.groupId || groupIds[0],
    tempCondition: { groupIds, conditions: normalizeTempConditions(conditions) },
  })
  void openTemporaryGroup()
}

/** Adds the period, the chosen kind and the staff to the board's groups. Only a plain time filter allows it. */
export function goCustomer(tap: DrillTap, kind: TempGroupCondition): string | void {
  if (!hasOnlyTimeCondition(tap.scope.customerParam.tempCondition)) return '当前筛选条件暂不支持穿透客户列表'
  const userIds = initUserIds(tap)
  openCustomers(tap, [periodCondition(tap), kind, ...(userIds.length ? [userCondition(userIds)] : [])])
}

/** The conditions of the customer list's own drill-down history, without those on the given fields. */
export function historyConditions(except: string[]) {
  const { conditions } = buildTempConditionFromHistory(getDrillHistory().historyKeys.at(-1)).tempCondition
  return listOf(conditions).filter(condition => !except.includes(fieldCodeOf(condition)))
}

/** An earlier staff condition gives way once a team or a staff member has been chosen. */
export const replacedUserField = ({ cardParams, tappedUserId }: DrillTap) =>
  cardParams.teamObj.teamId || tappedUserId ? ['user_id'] : []
