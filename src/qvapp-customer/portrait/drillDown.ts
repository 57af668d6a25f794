/*
 * Carries the values tapped on a portrait card to the customer list or the data board. They are
 * added to the filter as one more condition, and the result is put in storage before the target
 * opens, because neither navigation call takes the filter as an argument. The data board also
 * needs a usable time condition and gets a second, differently merged copy of the filter.
 */
import type { TempCondition } from '@/api/customerApi'
import { showToast } from '@/platform/dialogs'
import { redirectTab } from '@/qv-base/utils/tools'
import { getQuantumTempCondition, saveQuantumTempCondition } from '@/services/quantumStorage'
import { deepClone } from '@/utils/deepClone'
import { fieldCodeOf, mergeTempConditions, normalizeTempConditions } from '@/utils/temp-condition'
import { openTemporaryGroup } from '../utils/openTemporaryGroup'
import { setTempGroupInfo } from '../utils/storage'
import type { PortraitGraphData } from './api'
import { chosenText, getQuantumTimeCondition } from './portraitRules'

export interface DrillChoice {
  value: string[]
  /** 1 the customer list, 2 the data board. */
  e: 1 | 2
  otherContent: string
  supportOther: boolean
  path?: string
}

const timeProblems = {
  missing: '请先选择一个时间筛选条件后再进入量子数据',
  multiple: '当前存在多个时间筛选条件，暂不支持进入量子数据',
  invalid: '时间筛选条件不完整，暂不支持进入量子数据',
}

/** Opens the customer list or the data board with a card's chosen values added as a condition. */
export async function onChartItem(card: PortraitGraphData, filter: TempCondition, choice: DrillChoice) {
  const { value, e, otherContent, supportOther, path = '' } = choice
  const condition = {
    ...deepClone(card),
    graphData: { ...deepClone(card), otherContent },
    values: value,
    descVal: chosenText(card, value, otherContent),
    otherContent,
    supportOther,
    path,
  }
  // The time check further down looks at these alone, so a tapped value can't itself supply the
  // board's time range.
  const before = filter.conditions ?? []
  const conditions = normalizeTempConditions([...before, condition])
  // Only the first group is passed on; with no group, or an empty id, it is '0'.
  const groupId = filter.groupIds?.[0] || '0'
  const { fieldFormat = -1, fieldCode = 'xxx', fieldName = '' } = card
  const listState = {
    groupId,
    actionInfo: { ...condition, fieldFormat, fieldCode, fieldName },
    tempCondition: { ...filter, conditions },
    isChange: false,
  }
  if (e === 1) {
    setTempGroupInfo(listState)
    return openTemporaryGroup()
  }

  const time = getQuantumTimeCondition(before)
  // Comes before the first write to storage, so a refused jump leaves the stored filter as it was.
  if (!time.valid) return showToast(timeProblems[time.reason])
  // The board knows one condition on each field, so the tapped values take the place of those before.
  const kept = conditions.filter(one => fieldCodeOf(one) !== fieldCode)
  // The tapped condition was appended last, so at(-1) relies on normalizing to keep the order.
  // With a time range and B, C set before and B tapped, the range and B are stored.
  saveQuantumTempCondition({
    tempCondition: { ...filter, conditions: mergeTempConditions([...kept, conditions.at(-1)]) },
    groupId,
    actionInfo: condition,
    ptimeType: time.fieldCode,
    pdate: time.values,
    ptabIndex: '0',
    time: Date.now(),
    tabIndex: getQuantumTempCondition().tabIndex,
  })
  setTempGroupInfo(listState)
  await redirectTab('/qvapp-quantum/index')
}
