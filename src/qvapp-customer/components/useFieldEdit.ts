import { computed, reactive, ref, shallowRef } from 'vue'
import type { CustomerTagField, VorId } from '@/api/customerApi'
import { fieldValueCfgListByField, portraitSubmit } from '@/api/customerPortraitApi'
import { useSubmit } from '@/composables/useSubmit'
import { showLoading, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { openPage, pageUrl } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import type { PankeField } from '@/qvapp-beta/utils/pankeField'
import { buildTreeOptions } from '@/utils/portraitFields'
import { editedChange, formatOf, hasOptions, prepareField, sentIds } from './portraitEdit'
import { treeChange, treeValues, type Leaf, type SentChange } from './portraitEdit'

interface Subject {
  vorId: VorId
  /** As it is known now; a saved change is laid over it. */
  field: CustomerTagField
}

/** Editing a profile field: its options, the editor that fits, and the saving. */
export function useFieldEdit(subject: () => Subject, saved: (change: Partial<CustomerTagField>) => unknown) {
  const customerEditParam = shallowRef<PankeField>()
  const showCustomerEditPop = ref(false)
  const treeSelectPopParam = reactive({ visible: false })
  const dateTimePicker = reactive({ value: '' })
  const tree = computed(() => {
    const field = customerEditParam.value
    return field && { list: buildTreeOptions(field.selectors), activeValue: treeValues(field) }
  })

  async function openCustomerFieldEdit(field: CustomerTagField) {
    if (!field.fieldId) return showToast('字段信息不存在')
    const format = formatOf(field)
    const options = hasOptions(format) && (await fieldValueCfgListByField({ fieldId: field.fieldId })).data
    const prepared = prepareField(field, options || [])
    customerEditParam.value = prepared
    dateTimePicker.value = format === 5 ? (prepared.value ?? '') : ''
    if (format >= 8) treeSelectPopParam.visible = true
    else showCustomerEditPop.value = true
  }

  const { submit: openPankeEdit } = useSubmit(async () => {
    const { field, vorId } = subject()
    if (field.code === 'intent_level') return openPage(pageUrl('/qvapp-customer/intent/index', { id: vorId }))
    const hide = showLoading({ title: '加载中', mask: true })
    try {
      await openCustomerFieldEdit(field)
      hide()
    } catch (error) {
      reportError('field edit', error)
      showToast(failureText(error, '打开编辑失败'))
    }
  })

  /** Returns whether it was saved; the editor stays open when not. */
  async function submitPortrait({ change, shown }: SentChange): Promise<boolean> {
    const { vorId, field } = subject()
    const { fieldId } = field
    const hide = showLoading({ title: '提交中', mask: true })
    try {
      await portraitSubmit({ vorId, fieldId, ...change })
    } catch (error) {
      reportError('field not saved', error)
      hide()
      return false
    }
    showToast({ title: '编辑成功', icon: 'success' })
    const valueId = sentIds(change)
    // The editor does not wait for what is read anew.
    saved({ valueId, valueShowStr: shown, tagValue: shown, otherValue: change.otherValue ?? '' })
    events.emit('changeValue', { vorId, fieldId, value: change.fieldValue, valueId, valueShowStr: shown })
    return true
  }

  const { submit: submitPortraitEdit } = useSubmit(async (edit: Parameters<typeof editedChange>[0]) => {
    if (await submitPortrait(editedChange(edit))) showCustomerEditPop.value = false
  })

  const { submit: selectedTree } = useSubmit(async ({ values }: { values: readonly Leaf[] }) => {
    const field = customerEditParam.value!
    if (field.required && !values.length) return showToast('至少选择一个选项')
    if (await submitPortrait(treeChange(field, values))) treeSelectPopParam.visible = false
  })

  return {
    customerEditParam,
    showCustomerEditPop,
    treeSelectPopParam,
    tree,
    dateTimePicker,
    openPankeEdit,
    submitPortraitEdit,
    selectedTree,
  }
}
