/** The groups of the customer list, and the filter that the user or another page has put on it. */
import type { CustomerListQuery, CustomerRecord, TempCondition } from '@/api/customerApi'
import type { CustomerGroup } from '@/api/customerGroupApi'
import { reportError } from '@/platform/log'
import { getIndustryIdentifier, getIndustryRecord } from '@/qv-base/utils/industry'
import type { TempGroupCondition } from '@/utils/temp-condition'
import { getTempGroupInfo, setTempGroupInfo } from '../utils/storage'

export const allCustomersId = '1'
export const todoGroupId = '2'
const followedGroupId = '3'
export const temporaryId = '0'
/** Of customers marked invalid: never among the chips. */
export const invalidGroupId = '4'
/** Groups of the system whose rule holds no conditions. */
export const plainGroupIds = ['1', '2', '3', '4']

export const systemGroupDescriptions: Readonly<Record<string, string>> = {
  2: '有待办提醒的客户',
  3: '手动标记为"关注"的客户',
  4: '手动标记为"无效"的客户',
  5: '归属销售是本人，且当前有共享给其他协作者',
  6: '归属销售非本人，其他人共享给我的客户',
}

/** Clinics begin with all customers, sales offices with those of the last weeks. */
const clinic = 1

export function resolveDefaultGroupId(): string {
  try {
    return getIndustryIdentifier() === clinic ? allCustomersId : '7'
  } catch (error) {
    reportError('default group', error)
    return '7'
  }
}

/** The stored filter as the server takes it. */
export function queryTempCondition(): TempCondition {
  const { groupIds = [], conditions = [], groupName = '' } = getTempGroupInfo().tempCondition
  return {
    groupIds: groupIds.filter(id => id !== temporaryId),
    conditions: conditions.map(condition => {
      const { timeType, variable } = condition.dynamicsTime ?? {}
      return condition.dynamicsTime ? { ...condition, dynamicsTime: { timeType, variable } } : condition
    }),
    groupName,
  }
}

export const hasConditions = ({ groupIds, conditions }: TempCondition) =>
  Boolean(groupIds?.length || conditions?.length)

/** "other" only marks the option with a text of its own. */
export const removeOtherValue = (conditions: TempGroupCondition[] = []): TempGroupCondition[] =>
  conditions.map(condition =>
    condition.supportOther && Array.isArray(condition.values)
      ? { ...condition, values: condition.values.filter(value => value !== 'other') }
      : condition,
  )

/** What makes the list show a group. */
export function groupQuery(groupId: string, tempCondition: TempCondition): Partial<CustomerListQuery> {
  if (groupId !== temporaryId) return { groupId }
  const conditions = removeOtherValue(tempCondition.conditions)
  return { groupId, tempCondition: { ...tempCondition, conditions } }
}

/** Does what was changed take a customer out of the group? */
export const leavesGroup = (groupId: string, { focus, valid }: Partial<CustomerRecord>) =>
  (focus === 0 && groupId === followedGroupId) || (valid === 1 && groupId === invalidGroupId)

/** Puts the filter "customers of this consultant" on the list. */
export function storeConsultantFilter(consultantId: string) {
  const [code, label] =
    getIndustryRecord()?.key === 'medical_beauty' ? ['visit_sale', '接访人'] : ['user_id', '销售顾问筛选']
  setTempGroupInfo({
    groupId: temporaryId,
    actionInfo: {},
    isChange: false,
    tempCondition: {
      groupIds: [temporaryId],
      conditions: [
        {
          filedCode: code,
          fieldCode: code,
          filed: label,
          field: label,
          fieldName: label,
          values: [consultantId],
          fieldFormat: 2,
          isChange: true,
        },
      ],
    },
  })
}

/** The group to which a swipe over the list leads; nothing when it was too short, too steep or leads nowhere. */
export function groupAfterSwipe(
  groups: readonly CustomerGroup[],
  activeId: string,
  { dx, dy, maxDistance }: { dx: number; dy: number; maxDistance: number },
): CustomerGroup | undefined {
  if (activeId === temporaryId || Math.abs(dx) <= maxDistance || Math.abs(dx) < 1.2 * Math.abs(dy))
    return undefined
  const at = groups.findIndex(({ realId }) => String(realId) === activeId)
  return dx > 0 ? groups[at - 1] : groups[at + 1]
}
