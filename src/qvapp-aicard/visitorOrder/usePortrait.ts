import { reactive, ref } from 'vue'
import { getSceneFieldConfig } from '@/api/customerApi'
import { textOf } from '@/utils/looseFields'
import {
  applyCustomerTagsToPortrait,
  chosenValues,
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

  /** The option's value, not its name. Empty only where it has been taken back. */
  function intentLevel() {
    const field = fields.value.find(({ fieldCode }) => fieldCode === 'intent_level')
    const [chosen] = field ? chosenValues(field) : []
    if (!field || !chosen) return field && savedTags([field], tags)[0]?.tagValue
    // A level that is no longer offered stays as it is stored.
    const option = field.options.find(({ id, status }) => id === chosen && status !== 0)
    return option && !option.isOther ? textOf(option.value) : undefined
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
