import { computed, reactive, ref, shallowRef, type Ref } from 'vue'
import { getSceneFieldConfig } from '@/api/customerApi'
import { textOf } from '@/utils/looseFields'
import {
  applyCustomerTagsToPortrait,
  changedTags,
  chooseValues,
  chosenValues,
  emptyEntry,
  getFieldValue,
  hasAnswers,
  isGenderField,
  isMultipleField,
  normalizeField,
  PortraitFieldFormat,
  savedTags,
  withEntered,
  type PortraitField,
} from '@/utils/portraitFields'
import type { Entries, Entry } from './useEntries'

/**
 * What was entered, without the stored choices of the customer for whom it was. A text that still holds a part of their
 * stored one stays with them.
 */
function withoutStored({ value: field, customer }: Entry): PortraitField {
  const partsOf = (one: PortraitField) =>
    one.fieldFormat === PortraitFieldFormat.text ? [...textOf(one.value)] : chosenValues(one)
  const stored = applyCustomerTagsToPortrait([field], customer?.tags).flatMap(partsOf)
  const isAdded = (part: string) => !stored.includes(part)
  if (isMultipleField(field)) return { ...field, ...chooseValues(field, chosenValues(field).filter(isAdded)) }
  return partsOf(field).every(isAdded) ? field : { ...field, ...emptyEntry(field) }
}

/** The portrait fields of a visitor order; none of them is required. The customer's tags fill those that are empty. */
export function usePortrait(customer: Readonly<Ref<Entry['customer']>>, entries: Entries) {
  const offered = shallowRef<PortraitField[]>([])
  const status = ref<'loading' | 'failed' | 'ready'>('loading')

  const fields = computed({
    get() {
      // Without the stored profile an entry would replace choices that nobody has seen.
      if (customer.value?.problem) return []
      const filled = applyCustomerTagsToPortrait(offered.value, customer.value?.tags)
      return filled.filter(hasAnswers).map((stored): PortraitField => {
        const own = entries.own(stored.fieldName)
        // What was entered while the stored profile was on its way is added to it.
        if (own && (own.customer?.tags || !customer.value?.tags)) return own.value
        const newest = own ?? entries.newest(stored.fieldName)
        return newest ? withEntered(stored, withoutStored(newest)) : stored
      })
    },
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
    /** Is there an entry that the customer on the order would get? */
    isEntered: () =>
      offered.value.some(({ fieldName }) => {
        const entry = entries.own(fieldName) ?? entries.newest(fieldName)
        return entry && getFieldValue(withoutStored(entry))
      }),
    intentLevel,
    tags: () => savedTags(fields.value, customer.value?.tags),
    changes: () => changedTags(fields.value, customer.value?.tags ?? []),
  })
}
