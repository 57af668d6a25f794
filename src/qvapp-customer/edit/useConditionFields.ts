import { computed, ref } from 'vue'
import { getProjectConsultants, type ProjectConsultant } from '@/api/consultantApi'
import type { ConditionField } from '@/api/customerGroupApi'
import type { Team } from '@/components/picker/people'
import { useLoad } from '@/composables/useLoad'
import { fieldCodeOf, type TempGroupCondition } from '@/utils/temp-condition'
import {
  chooseOptions,
  fillField,
  isSame,
  isStaffField,
  startField,
  writeField,
  type EditedField,
  type Writer,
} from './conditionFields'
import { cleanDisplayText } from './text-filter'

/** People by team, in the order in which the teams first appear. */
function teamsOf(staff: readonly ProjectConsultant[]): Team[] {
  const teams = new Map<string, Team & { children: { userId: string; userName: string }[] }>()
  for (const { id, name, teamId: ownTeamId, teamName } of staff) {
    const teamId = ownTeamId ?? ''
    if (!teams.has(teamId))
      teams.set(teamId, { teamId, teamName: cleanDisplayText(teamName) || '未分组', children: [] })
    teams.get(teamId)!.children.push({ userId: id, userName: cleanDisplayText(name) })
  }
  return [...teams.values()]
}

/** The fields of a filter while they are edited: which one is open, what has changed, what they make. */
export function useConditionFields() {
  const fields = ref<EditedField[]>([])
  /** As loaded. */
  const defaultValues = new Map<string, EditedField>()
  let stored: readonly TempGroupCondition[] = []
  /** The field last opened, whose popup may be closed again. */
  const current = ref<EditedField>()
  const isPopupOpen = ref(false)
  const lastChanged = ref('')
  const consultants = useLoad(() => getProjectConsultants({}))
  const staff = computed<ProjectConsultant[]>(() => consultants.data ?? [])
  const people = computed(() =>
    staff.value.map(({ id, name }) => ({ value: id, name: cleanDisplayText(name) })),
  )
  const teams = computed(() => teamsOf(staff.value))
  const isChanged = computed(() =>
    fields.value.some(field => !isSame(field, defaultValues.get(field.filedCode)!)),
  )

  function prepare(field: ConditionField, conditions: readonly TempGroupCondition[]): EditedField {
    const values = isStaffField(field) && people.value.length ? people.value : field.values
    return fillField(startField({ ...field, values }), conditions)
  }

  /** Takes over fields and the conditions that filled them. A field is in use under its code once. */
  function edit(prepared: readonly EditedField[], conditions: readonly TempGroupCondition[] = []) {
    stored = conditions
    defaultValues.clear()
    for (const field of prepared) defaultValues.set(field.filedCode, { ...field })
    fields.value = prepared.map(field => ({ ...field }))
    lastChanged.value = ''
  }

  async function loadStaff() {
    await consultants.refresh()
    if (!people.value.length) return
    // After a failure, the fields are on show without their people.
    for (const field of [...fields.value, ...defaultValues.values()])
      if (isStaffField(field))
        Object.assign(field, chooseOptions({ ...field, values: people.value }, field.defVal))
  }

  function open(field: EditedField, withPopup = true) {
    current.value = field
    isPopupOpen.value = withPopup
  }

  function change(next: EditedField) {
    const field = fields.value.find(({ filedCode }) => filedCode === next.filedCode)
    if (!field) return
    Object.assign(field, next)
    if (!isSame(field, defaultValues.get(field.filedCode)!)) lastChanged.value = field.filedCode
  }

  /** Nobody has changed it, or could. A relative time is always written again, with the days that it means today. */
  function isUntouched(code: string) {
    const field = fields.value.find(({ filedCode }) => filedCode === code)
    return !field || (!field.dynamicsTime?.timeType && isSame(field, defaultValues.get(code)!))
  }

  /** The conditions, or why one of them can't be saved. Untouched ones go back as they came. */
  function write(writer: Writer): { conditions: TempGroupCondition[]; problem?: string } {
    const conditions = stored.filter(condition => isUntouched(fieldCodeOf(condition)))
    const kept = new Set(conditions.map(fieldCodeOf))
    for (const field of fields.value) {
      if (kept.has(field.filedCode)) continue
      const { condition, problem } = writeField(field, writer)
      if (problem) return { conditions, problem }
      // Of an untouched relative time, only the days are new.
      const isUnchanged = isSame(field, defaultValues.get(field.filedCode)!)
      const before = isUnchanged && stored.find(one => fieldCodeOf(one) === field.filedCode)
      if (condition) conditions.push({ ...before, ...condition })
    }
    return { conditions, problem: conditions.length ? undefined : '一个分组最少拥有一条条件' }
  }

  return {
    change,
    consultants,
    current,
    edit,
    fields,
    isChanged,
    isPopupOpen,
    lastChanged,
    loadStaff,
    open,
    prepare,
    teams,
    write,
  }
}
