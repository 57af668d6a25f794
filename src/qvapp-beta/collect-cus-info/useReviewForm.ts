/*
 * Holds the state of the review form: its ids, the loaded table, the edited groups and the rules
 * that hide questions. The page sets the ids before it calls load; the table's answer then fills
 * the groups, and edits replace fields in them. Sending checks the visible fields, encodes all of
 * them and reads the service's error for a field that it insists on. The table as loaded is kept
 * beside the edited groups, because hidden fields are sent from it.
 */
import { promiseTimeout } from '@vueuse/core'
import { computed, nextTick, reactive, ref, shallowRef, watch } from 'vue'
import { getFieldShowRule, loadTableCusVisitInfo, type SkipQuestionRule } from '@/api/pankeApi'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { sameId } from '@/utils/ids'
import {
  getCheckTable,
  getTableShare,
  getVorCheckTable,
  getVorTableCusVisitInfo,
  submitTable,
  submitVorTable,
} from '../api/table'
import { reportClick } from '../utils/actions'
import { withAnswer, withEdit, type FieldEdit, type PankeField } from '../utils/pankeField'
import { createSkipQuestion, getFieldValueId } from '../utils/skipQuestion'
import { encodeField, formProblem, groupFields, type FieldGroup } from './form'

/**
 * Does nothing while the root or the element is missing, so callers needn't check.
 */
const scrollTo = (root: HTMLElement | undefined, id: string, block: ScrollLogicalPosition) =>
  root?.querySelector(`#${id}`)?.scrollIntoView({ block })

export function useReviewForm(isCentre: boolean, root: () => HTMLElement | undefined) {
  const ids = reactive({ eventRecordId: '', customerId: '', eventId: '' })
  // A shallow ref notices only a new array, so edits must replace the groups and not change them
  // in place.
  const groups = shallowRef<FieldGroup[]>([])
  const rules = shallowRef<SkipQuestionRule[]>([])
  const submitRequiredFieldIds = ref<string[]>([])
  const isDirty = ref(false)
  const customerIds = () => ({ eventRecordId: ids.eventRecordId, customerId: ids.customerId })

  // Without an eventId the centre variant looks up the customer; otherwise the event's id is used,
  // with eventId before eventRecordId.
  const header = useLoad(() =>
    isCentre && !ids.eventId
      ? getVorTableCusVisitInfo(customerIds())
      : loadTableCusVisitInfo({ eventRecordId: ids.eventId || ids.eventRecordId }),
  )
  const share = useLoad(() => getTableShare({ eventRecordId: ids.eventRecordId }))
  // One line per row: the title "来源" with a null value gives "来源:".
  const copyText = computed(() =>
    (share.data ?? []).map(({ title, value }) => `${title ?? ''}:${value ?? ''}\n`).join(''),
  )

  // When the request fails, the earlier rules stay in force and the table can still be shown.
  async function loadRules() {
    const { error, data } = await getFieldShowRule({ eventRecordId: ids.eventRecordId })
    if (!error) rules.value = listOf(data)
  }
  const table = useLoad(
    async () => {
      const request = isCentre
        ? getVorCheckTable(customerIds())
        : getCheckTable({ eventRecordId: ids.eventRecordId })
      // The table's request is already under way, so both run side by side. Waiting for the rules
      // as well keeps questions from appearing before it is known whether they apply.
      return (await Promise.all([request.then(dataOf), loadRules()]))[0]
    },
    {
      // Empty means that all three groups are without fields; the variant doesn't matter, as it
      // only moves fields between groups.
      isEmpty: data => groupFields(data).every(({ list }) => !list.length),
      onLoaded(data) {
        // A reload discards edits and the fields that the service had insisted on.
        groups.value = groupFields(data ?? {}, isCentre)
        submitRequiredFieldIds.value = []
        isDirty.value = false
      },
    },
  )
  // The header sits above the fields, so the scroll waits for both.
  watch(
    () => table.status === 'ready' && header.status !== 'loading',
    isDrawn => isDrawn && scrollTo(root(), 'emptyId', 'start'),
    { flush: 'post' },
  )
  const load = () => Promise.all([header.load(), share.load(), table.load()])

  const fields = computed(() => groups.value.flatMap(({ list }) => list))
  // Rebuilt when the rules change, which lets a reload of the rules take effect without reloading
  // the form.
  const skipQuestion = computed(() =>
    createSkipQuestion<PankeField>({ conditions: rules.value, getFieldValueId }),
  )
  // A field that the service insists on must be reachable, whatever the rules say.
  const showFieldIds = computed(() => [
    ...skipQuestion.value.exec(fields.value, table.data?.presetFieldList?.map(withAnswer)),
    ...submitRequiredFieldIds.value,
  ])

  // Keeps the number and order of groups and fields, which send needs to pair each field with its
  // loaded counterpart.
  function replace(fieldId: string, change: (field: PankeField) => PankeField) {
    groups.value = groups.value.map(group => ({
      ...group,
      list: group.list.map(field => (field.fieldId === fieldId ? change(field) : field)),
    }))
  }
  // Every edit marks the form as changed, even one that restores the former value; the centre
  // variant also marks the field itself.
  function updateFields(edit: PankeField & FieldEdit) {
    replace(edit.fieldId, field => ({
      ...withEdit(field, edit),
      isAi: edit.isAi,
      ...(isCentre && { isChange: 1 }),
    }))
    isDirty.value = true
  }

  // Reloads the rules, then shows and marks the named field as required. An id that isn't in the
  // form changes nothing more.
  async function requireField(id: string) {
    await loadRules()
    const field = fields.value.find(({ fieldId }) => sameId(fieldId, id))
    if (!field) return
    submitRequiredFieldIds.value.push(field.fieldId)
    replace(field.fieldId, one => ({ ...one, required: 1 }))
    // The newly shown row has to be drawn before it can be scrolled to.
    await nextTick()
    const problem = formProblem(groups.value, showFieldIds.value)
    if (problem) scrollTo(root(), problem.rowId, 'center')
  }

  /** Resolves to whether the service took the form. */
  async function send(): Promise<boolean> {
    const problem = formProblem(groups.value, showFieldIds.value)
    // A form without any fields is refused too, with the general message, as there is no problem
    // row to name.
    if (problem || !fields.value.length) {
      showToast(problem?.text ?? '盘客表未填写完整')
      if (problem) scrollTo(root(), problem.rowId, 'center')
      return false
    }
    // Grouped anew from the same table, so position at here is the same field as in the edited
    // list.
    const loaded = groupFields(table.data ?? {}, isCentre).flatMap(({ list }) => list)
    // An answer that a later choice has hidden doesn't count: the field goes out as it came.
    const fieldDataList = fields.value.map((field, at) =>
      encodeField(showFieldIds.value.includes(field.fieldId) ? field : loaded[at], isCentre),
    )
    reportClick('销售顾问提交盘客表')
    const { error } = await masked('提交中...', async () => {
      const answer = await (isCentre
        ? submitVorTable({ customerId: ids.customerId, fieldDataList })
        : submitTable({ eventRecordId: ids.eventRecordId, fieldDataList }))
      // Keeps the mask up for another half second after a success; a failure is shown at once.
      if (!answer.error) await promiseTimeout(500)
      return answer
    })
    // After a failure the edits still count as unsaved.
    if (!error) isDirty.value = false
    showToast(error ? failureText(error) : { title: '提交成功', icon: 'success' })
    // Without an error this is the text "undefined", which doesn't match. A code "REQUIRED-12"
    // yields the field id "12".
    const code = String(error?.code)
    if (code.includes('REQUIRED-')) await requireField(code.split('-')[1])
    return !error
  }
  return { ids, header, table, groups, showFieldIds, share, copyText, isDirty, load, updateFields, send }
}
