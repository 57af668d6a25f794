import { computed, reactive, ref, shallowRef, type Ref } from 'vue'
import { getSceneFieldConfig } from '@/api/customerApi'
import { textOf } from '@/utils/looseFields'
import {
  applyCustomerTagsToPortrait,
  chosenValues,
  getFieldValue,
  isGenderField,
  normalizeField,
  savedTags,
  type FieldTag,
  type PortraitField,
} from '@/utils/portraitFields'

/** The portrait fields of a visitor order; none of them is required. The customer's tags fill those that are empty. */
export function usePortrait(
  customer: Readonly<Ref<{ tags?: FieldTag[]; since: number } | undefined>>,
  nextEntry: () => number,
) {
  const offered = shallowRef<PortraitField[]>([])
  const entries = shallowRef<Record<string, { field: PortraitField; at: number }>>({})
  const status = ref<'loading' | 'failed' | 'ready'>('loading')

  const fields = computed({
    get() {
      const { tags, since = 0 } = customer.value ?? {}
      return applyCustomerTagsToPortrait(offered.value, tags).map(stored => {
        const { field, at = 0 } = entries.value[stored.fieldName] ?? {}
        // A field that was emptied for this customer stays empty.
        return field && (getFieldValue(field) || at > since) ? field : stored
      })
    },
    set(next) {
      const changed = next.filter(field => !fields.value.includes(field))
      const at = nextEntry()
      entries.value = {
        ...entries.value,
        ...Object.fromEntries(changed.map(field => [field.fieldName, { field, at }])),
      }
    },
  })

  async function loadFields() {
    status.value = 'loading'
    const { error, data } = await getSceneFieldConfig({ scene: 'create-visit', fieldType: 1 })
    status.value = error ? 'failed' : 'ready'
    if (error) return
    // The form has a gender row of its own.
    offered.value = (Array.isArray(data) ? data : [])
      .filter(field => field.status !== 0 && !isGenderField(field))
      .map(config => normalizeField(config))
  }

  /** The option's value, not its name. Empty only where it has been taken back. */
  function intentLevel() {
    const field = fields.value.find(({ fieldCode }) => fieldCode === 'intent_level')
    const [chosen] = field ? chosenValues(field) : []
    if (!field || !chosen) return field && savedTags([field], customer.value?.tags)[0]?.tagValue
    // A level that is no longer offered stays as it is stored.
    const option = field.options.find(({ id, status }) => id === chosen && status !== 0)
    return option && !option.isOther ? textOf(option.value) : undefined
  }

  return reactive({
    fields,
    status,
    loadFields,
    intentLevel,
    tags: () => savedTags(fields.value, customer.value?.tags),
  })
}
