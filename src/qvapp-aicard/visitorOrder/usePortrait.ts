import { reactive, ref } from 'vue'
import { getSceneFieldConfig } from '@/api/customerApi'
import {
  applyCustomerTagsToPortrait,
  emptyEntry,
  getFieldValue,
  isGenderField,
  normalizeField,
  savedTags,
  type FieldTag,
  type PortraitField,
} from '@/utils/portraitFields'

/** The portrait fields of a visitor order; none of them is required. */
export function usePortrait() {
  const fields = ref<PortraitField[]>([])
  const status = ref<'loading' | 'failed' | 'ready'>('loading')
  /** Of the picked customer; kept for fields that arrive later. */
  let tags: FieldTag[] | undefined

  async function loadFields() {
    status.value = 'loading'
    const { error, data } = await getSceneFieldConfig({ scene: 'create-visit', fieldType: 1 })
    status.value = error ? 'failed' : 'ready'
    if (error) return
    // The form has a gender row of its own.
    const offered = (Array.isArray(data) ? data : []).filter(
      field => field.status !== 0 && !isGenderField(field),
    )
    fields.value = applyCustomerTagsToPortrait(
      offered.map(config => normalizeField(config)),
      tags,
    )
  }

  function prefill(customerTags: FieldTag[]) {
    tags = customerTags
    fields.value = applyCustomerTagsToPortrait(fields.value, tags)
  }

  /** A picked customer's portrait must not pass to another person; what the user has entered stays. */
  function forgetPrefill() {
    const filled = applyCustomerTagsToPortrait(fields.value, tags).map(getFieldValue)
    fields.value = fields.value.map((field, at) =>
      filled[at] && filled[at] === getFieldValue(field) ? { ...field, ...emptyEntry(field) } : field,
    )
    tags = undefined
  }

  /** Empty only where it has been taken back. */
  function intentLevel() {
    const levels = fields.value.filter(({ fieldCode }) => fieldCode === 'intent_level')
    return savedTags(levels, tags)[0]?.tagValue
  }

  return reactive({
    fields,
    status,
    loadFields,
    prefill,
    forgetPrefill,
    intentLevel,
    tags: () => savedTags(fields.value, tags),
  })
}
