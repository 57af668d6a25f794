import { computed, reactive, ref, shallowRef, type Ref } from 'vue'
import { getSceneFieldConfig } from '@/api/customerApi'
import { textOf } from '@/utils/looseFields'
import {
  applyCustomerTagsToPortrait,
  changedTags,
  chooseValues,
  chosenValues,
  getFieldValue,
  isGenderField,
  isMultipleField,
  normalizeField,
  savedTags,
  type FieldTag,
  type PortraitField,
} from '@/utils/portraitFields'
import type { Entries, Entry } from './useEntries'

/** What was entered, without the choices of the customer for whom it was. */
function withoutStored({ value: field, customer }: Entry): PortraitField {
  if (!isMultipleField(field)) return field
  const stored = applyCustomerTagsToPortrait([field], customer?.tags).flatMap(chosenValues)
  const added = chosenValues(field).filter(id => !stored.includes(id))
  return { ...field, ...chooseValues(field, added) }
}

/** The portrait fields of a visitor order; none of them is required. The customer's tags fill those that are empty. */
export function usePortrait(customer: Readonly<Ref<{ tags?: FieldTag[] } | undefined>>, entries: Entries) {
  const offered = shallowRef<PortraitField[]>([])
  const status = ref<'loading' | 'failed' | 'ready'>('loading')

  const fields = computed({
    get: () =>
      applyCustomerTagsToPortrait(offered.value, customer.value?.tags).map((stored): PortraitField => {
        const own = entries.own(stored.fieldName)
        if (own) return own.value
        const newest = entries.newest(stored.fieldName)
        const entered = newest && withoutStored(newest)
        return entered && getFieldValue(entered) ? entered : stored
      }),
    set(next) {
      for (const field of next.filter(field => !fields.value.includes(field)))
        entries.enter(field.fieldName, field)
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
    changes: () => changedTags(fields.value, customer.value?.tags ?? []),
  })
}
