/** The way from a group of customers to their portrait analysis. */
import type { TempCondition } from '@/api/customerApi'
import { customerPortraitCache, getCustomerGroupDetail } from '@/api/customerGroupApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { maskedLookup } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'
import { isRecord } from '@/utils/looseFields'
import { mergeTempConditions, type TempGroupCondition } from '@/utils/temp-condition'
import { resetTempGroupInfo } from '../utils/storage'
import { plainGroupIds, temporaryId } from './groups'

/** The first time condition of a saved group; none for the system's plain groups, and when it can't be read. */
async function queryGroupDetails(groupId: string): Promise<TempGroupCondition[]> {
  if (groupId === temporaryId || plainGroupIds.includes(groupId)) return []
  try {
    const { data } = await getCustomerGroupDetail({ id: groupId })
    const { conditions = [] } = JSON.parse(data?.rule || '{}')
    const time = conditions.filter(isRecord).find(({ fieldFormat }: any) => Number(fieldFormat) === 5)
    if (!time) return []
    const { fieldCode, filedCode, fieldName, filed } = time
    return [{ ...time, fieldCode: fieldCode || filedCode, fieldName: fieldName || filed }]
  } catch (error) {
    reportError('group rule', error)
    return []
  }
}

export interface PortrayedGroup {
  groupId: string
  title: string
  /** Without the group's own conditions. */
  tempCondition: TempCondition
  /** Names the group in the analysis' own filter; the title by default. */
  actionName?: string
  /** The server forgets the entry after a while. */
  hasExpireControl: boolean
}

/** Hands a group of customers to the portrait page; returns whether it has opened. */
export async function openGroupPortrait(group: PortrayedGroup, query: object = {}): Promise<boolean> {
  const { title, groupId, actionName = title, hasExpireControl } = group
  const { tenant, userinfo } = getLoginInfoSync()
  const whose = { tenantId: tenant?.id, estateId: getEstateInfoSync().id, currentUserId: userinfo?.id }
  const actionInfo = { fieldFormat: -1, fieldCode: 'xxx', fieldName: actionName, values: [] }
  try {
    const found = await maskedLookup(async () => {
      const { conditions = [] } = group.tempCondition
      const tempCondition = {
        ...group.tempCondition,
        conditions: mergeTempConditions([...conditions, ...(await queryGroupDetails(groupId))]),
      }
      const entry = { title, ...whose, tempCondition, groupId, isChange: false, actionInfo }
      return customerPortraitCache({ ...whose, hasExpireControl, cacheStr: JSON.stringify(entry) })
    })
    if (!found) return false
    const url = pageUrl('/qvapp-customer/portrait/index', { key: found.data.key, ...query })
    return (await openPage(url)).ok
  } catch (error) {
    reportError('portrait', error)
    return false
  }
}

const temporaryName = '临时分组'

export interface ShownCustomers {
  groupId: string
  /** Of the group; empty for the temporary one. */
  groupName: string
  count: number
  isEmpty: boolean
  tempCondition: TempCondition
}

/** Opens the analysis of the customers on show; returns whether it has opened. */
export async function openPortrayal(shown: ShownCustomers): Promise<boolean> {
  const { groupId, groupName, count, isEmpty, tempCondition } = shown
  if (isEmpty) {
    showToast('当前分组无客户，无法启动画像分析')
    return false
  }
  const isTemporary = groupId === temporaryId
  if (!isTemporary && !count) return false
  safeCustomReport({ eventType: 'button_click' }, { button_title: '进入量子分组页面' })
  if (!isTemporary) resetTempGroupInfo()
  const { conditions = [], groupIds = [] } = isTemporary ? tempCondition : {}
  return openGroupPortrait(
    {
      groupId,
      title: groupName || temporaryName,
      actionName: temporaryName,
      tempCondition: {
        groupName: isTemporary ? (tempCondition.groupName ?? '') : '',
        groupIds: isTemporary ? (groupIds.length ? groupIds : [temporaryId]) : [groupId],
        conditions,
      },
      hasExpireControl: true,
    },
    { source: 'customer' },
  )
}
