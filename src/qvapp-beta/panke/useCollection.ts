/*
 * Loads the table of a visit, keeps an editable copy of its fields, submits it and moves on
 * through a batch. A load takes messageId, or picks one from the batch when none is set, and
 * onLoaded sorts the fields. submit checks and sends them, chooses the next pending visit and
 * loads again. Without a batchId or messageId a load gives null and empty groups.
 */
import { computed, ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { isBlank } from '@/utils/looseFields'
import {
  describeCustomer,
  getBatchVisits,
  getCollectionTable,
  submitCollectionTable,
  type BatchVisit,
} from '../api/table'
import { reportClick } from '../utils/actions'
import { fieldsToSend, hasInput, sortFields } from './collection'

export function useCollection() {
  const batchId = ref('')
  const messageId = ref('')
  const listke = ref<BatchVisit[]>([])
  const fields = ref(sortFields([]))
  const isDirty = ref(false)
  // Status 2 marks a submitted visit; submit sets it locally as well.
  const pending = computed(() => listke.value.filter(({ status }) => status !== 2))

  async function nextOfBatch() {
    listke.value = await getBatchVisits(batchId.value)
    // The first pending visit wins. When none is left the current id stays, and the first visit of
    // the batch is taken only if there was no id.
    messageId.value = pending.value[0]?.messageId ?? (messageId.value || listke.value[0]?.messageId) ?? ''
  }
  // The table keeps the id it was loaded with, so a submit can never mix two visits.
  const table = useLoad(
    async () => {
      // What was entered is submitted by now, or the user has given it up.
      isDirty.value = false
      if (batchId.value && !messageId.value) await nextOfBatch()
      const id = messageId.value
      const data = id ? (await getCollectionTable(id)).data : null
      return data && { ...data, messageId: id }
    },
    {
      onLoaded(data) {
        // Each field is copied, so entering a value leaves the loaded answer as it was.
        fields.value = sortFields((data?.fieldDataList ?? []).map(field => ({ ...field })))
      },
    },
  )
  const isSubmitted = computed(() => table.data?.status === 2)

  async function submit() {
    if (!table.data || isSubmitted.value) return
    const sent = fieldsToSend(fields.value)
    // An empty required field blocks the submit only if the user can fill it. The first such field
    // is returned and nothing is sent.
    const missing = sent.find(field => field.required === 1 && !field.value && hasInput(field, fields.value))
    if (missing) return { missing }
    const fieldDataList = sent.map(({ fieldId, bizSource, valueId, value }) => ({
      fieldId,
      bizSource,
      valueId,
      value: value ?? '',
    }))
    // Held before the request, so the visit marked below is the one that was sent, whatever is
    // loaded meanwhile.
    const id = table.data.messageId
    await submitCollectionTable({ messageId: id, fieldDataList })
    reportClick('销售顾问提交盘客表')
    // Read before the visit is marked. If it is the last one pending, the count is 1 here and 0
    // after the loop, and the batch is still read once more.
    const hadPending = pending.value.length > 0
    for (const visit of listke.value) if (visit.messageId === id) visit.status = 2
    // A failure is only reported, because the submit has already gone through; left then counts by
    // the marks set above.
    if (hadPending) await nextOfBatch().catch(error => reportError('batch', error))
    void table.load()
    return { left: pending.value.length }
  }

  const { submit: describe, busy: isDescribing } = useSubmit(async () => {
    // These are the fields of the table shown now. If another load replaces them during the
    // request, the new text goes into the old object and not into the next visit.
    const { visit, portrait, custom, description } = fields.value
    const descList = [...visit, ...portrait, ...custom]
      .filter(({ canUpdate }) => canUpdate)
      .map(({ value, title }) => ({ value, title }))
    const { data } = await describeCustomer({ messageId: table.data!.messageId, descList })
    if (isBlank(data)) return showToast('未能生成，请重试')
    if (description[0]) description[0].value = data
    reportClick('客户白描:重新生成')
  })
  return {
    batchId,
    messageId,
    listke,
    pending,
    fields,
    isDirty,
    table,
    isSubmitted,
    submit,
    describe,
    isDescribing,
  }
}
