/*
 * Runs the editing of one profile field from opening to saving. Opening takes the current subject,
 * loads options and, if it is outdated, the record, and hands the prepared field to the editor.
 * Everything later works on that opened record, not on the subject, which may have moved on to
 * another field meanwhile. Text, choice and tree entries are turned into the same kind of change
 * and share one save routine, which sends it and then tells the caller and the `changeValue`
 * listeners.
 */
import { computed, ref, watch } from 'vue'
import { getCustomerDetail, type CustomerTagField, type VorId } from '@/api/customerApi'
import { fieldValueCfgListByField, portraitSubmit } from '@/api/customerPortraitApi'
import type { ChosenLeaf } from '@/components/picker/treeChoice'
import { useEditor } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import { treeToEdit, type PankeField } from '@/qvapp-beta/utils/pankeField'
import { sameId } from '@/utils/ids'
import { textOf } from '@/utils/looseFields'
import { editedChange, formatOf, hasOptions, prepareField, sentIds } from './portraitEdit'
import { treeChange, type SentChange } from './portraitEdit'
import { fieldsOf } from './profile'

interface Subject {
  vorId: VorId
  /** The field as last loaded; saved changes are applied on top. */
  field: CustomerTagField & {
    /** What saves here have replaced. The server may still answer with it for a moment. */
    replaced?: string[]
  }
  /** A colleague may have changed it since. */
  isOutdated?: boolean
}

/**
 * Reads the whole customer again and picks the field by id. If the answer no longer lists it, the
 * known field is kept.
 */
async function readField({ vorId, field }: Subject): Promise<CustomerTagField> {
  const { data } = await getCustomerDetail(vorId, { isShowToast: 'none' })
  return fieldsOf(data?.tagClassList).find(({ fieldId }) => sameId(fieldId, field.fieldId)) ?? field
}

/**
 * A comparable text of the field's value. Choices are sorted, so "b, a" and "a, b" give the same
 * key.
 */
const valueKey = ({ valueStructs, value }: PankeField) =>
  valueStructs ? String(valueStructs.map(struct => struct.value).sort()) : textOf(value)

/**
 * The record and the options are requested together, and a failure of either rejects the loading.
 * Record and options are skipped where they are not needed.
 */
async function loadEdited(subject: Subject) {
  const { vorId, isOutdated, field: known } = subject
  const format = formatOf(known)
  const [read, options] = await Promise.all([
    isOutdated ? readField(subject) : known,
    hasOptions(format) && fieldValueCfgListByField({ fieldId: known.fieldId }).then(({ data }) => data),
  ])
  let field: PankeField = prepareField(read, options || [])
  // A reading that equals a value already replaced here is taken as stale. After a change from 三房
  // to 四房, an answer that still says 三房 is dropped for the known field, so the editor does not
  // open with the old value.
  if (known.replaced?.includes(valueKey(field))) field = prepareField(known, options || [])
  return { vorId, isTree: format >= 8, isTime: format === 5, field }
}
type Edited = Awaited<ReturnType<typeof loadEdited>>

/** Editing a profile field: its options, the editor that fits, and the saving. */
export function useFieldEdit(
  subject: () => Subject,
  saved: (fieldId: CustomerTagField['fieldId'], change: Partial<Subject['field']>) => unknown,
) {
  // The submission is awaited first, so a refusal skips the toast, `saved` and the event.
  // `fieldId` comes from the opened record, which keeps the change with its own field. `replaced`
  // grows by the value from before this change, for the comparison in `loadEdited`.
  const editor = useEditor(async ({ vorId, field }: Edited, { change, shown }: SentChange) => {
    const { fieldId } = field
    await masked('提交中', () => portraitSubmit({ vorId, fieldId, ...change }))
    showToast({ title: '编辑成功', icon: 'success' })
    const valueId = sentIds(change)
    // The editor does not wait for what is read anew.
    saved(fieldId, {
      valueId,
      valueShowStr: shown,
      tagValue: shown,
      otherValue: change.otherValue ?? '',
      replaced: [...(field.replaced ?? []), valueKey(field)],
    })
    // `value` is set for plain entries only. For choices it is undefined, and listeners find the
    // ids in `valueId` and the text in `valueShowStr`.
    events.emit('changeValue', { vorId, fieldId, value: change.fieldValue, valueId, valueShowStr: shown })
    return true
  })
  const tree = computed(() => (editor.record?.isTree ? treeToEdit(editor.record.field) : undefined))
  const time = ref('')
  // The synchronous flush keeps `time` in step with the record, so no reader meets the time of the
  // field edited before. Fields of other kinds reset it to an empty text.
  watch(
    () => editor.record,
    edited => (time.value = (edited?.isTime && edited.field.value) || ''),
    { flush: 'sync' },
  )

  const { submit: openPankeEdit } = useSubmit(async () => {
    // Taken once, before anything is awaited, so the loading and the later save concern the same
    // field even if the subject changes.
    const edited = subject()
    const { field, vorId } = edited
    // The intent level has a page of its own and needs neither options nor an editor here.
    if (field.code === 'intent_level') return openPage(pageUrl('/qvapp-customer/intent/index', { id: vorId }))
    if (!field.fieldId) return showToast('字段信息不存在')
    // A failed loading is logged and shown here, with a general text in case the error offers
    // none.
    try {
      await editor.open(masked('加载中', () => loadEdited(edited)))
    } catch (error) {
      reportError('field edit', error)
      showToast(failureText(error, '打开编辑失败'))
    }
  })

  const submitPortraitEdit = (edit: Parameters<typeof editedChange>[0]) => editor.save(editedChange(edit))
  // Needs an open editor, as the record is read without a check. A required field refuses an empty
  // choice before anything is sent; for an optional one the empty list goes out and clears the
  // field.
  async function selectedTree({ values }: { values: readonly ChosenLeaf[] }) {
    const { field } = editor.record!
    if (field.required && !values.length) return showToast('至少选择一个选项')
    const sent = treeChange(field, values)
    // Leaves that are only known by their texts can't be sent, and an empty list would delete them.
    if (values.length && !sent.change.valueIds?.length) editor.visible = false
    else await editor.save(sent)
  }

  return { editor, tree, time, openPankeEdit, submitPortraitEdit, selectedTree }
}
