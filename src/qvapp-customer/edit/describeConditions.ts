import { getProjectConsultants } from '@/api/consultantApi'
import { getConditionFields } from '@/api/customerGroupApi'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { fieldCodeOf, type TempGroupCondition } from '@/utils/temp-condition'
import { fillField, isStaffField, startField } from './conditionFields'

const silent = { isShowToast: 'none' } as const

/** Gives conditions that hold only codes, as after a drill-down, the text that the filter editor would give them. */
export async function describeConditions(conditions: TempGroupCondition[]): Promise<TempGroupCondition[]> {
  const fields = listOf(dataOf(await getConditionFields({}, silent))?.conditions)
  const isOfStaff = conditions.some(one => isStaffField({ filedCode: fieldCodeOf(one) }))
  const staff = isOfStaff ? listOf(dataOf(await getProjectConsultants({}, silent))) : []
  return conditions.map(condition => {
    const field = fields.find(({ filedCode }) => filedCode === fieldCodeOf(condition))
    if (condition.descVal || !field) return condition
    const options = isStaffField(field) ? staff.map(({ id, name }) => ({ value: id, name })) : field.values
    const isNamed = (value: unknown) => options?.some(option => String(option.value) === String(value))
    const isChoice = [1, 2].includes(Number(field.fieldFormat))
    const values = [condition.values ?? []]
      .flat()
      .filter(value => !isChoice || value === 'other' || isNamed(value))
    // A drill-down sets `supportOther` wherever "other" is offered, even if it wasn't chosen.
    const supportOther = values.includes('other')
    const { descVal } = fillField(startField({ ...field, values: options }), [
      { ...condition, values, supportOther },
    ])
    return { ...condition, descVal }
  })
}
