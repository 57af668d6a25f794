import { computed, inject, reactive, ref } from 'vue'
import { hideKeyboard } from '@/platform/screen'
import type { CustomField, FieldOption } from './fields'
import { formRulesKey, formVariants } from './formVariants'

export interface FieldProps {
  filedInfo: CustomField
  /** Detail mode: read-only, without stars. */
  isDeatil?: boolean
}

/** What every field component derives from its record and from the form around it. */
export function useField(props: FieldProps) {
  const rules = computed(inject(formRulesKey, () => formVariants.consultant))
  const field = computed(() => reactive(props.filedInfo) as CustomField)
  const editable = computed(() => !!field.value.enableEdit && !props.isDeatil)
  return {
    field,
    rules,
    editable,
    /** The props of the field's `FormRow`. */
    row: computed(() => ({
      label: field.value.fieldName ?? '',
      required: !!field.value.required && !props.isDeatil,
    })),
    text: computed({
      get: () => String(field.value.fieldValue ?? ''),
      set: value => (field.value.fieldValue = value),
    }),
    placeholder: computed(() => rules.value.placeholder || `请输入${field.value.fieldName ?? ''}`),
    /** The options as `OptionChips` and the pickers take them. */
    options: computed(() =>
      ((field.value.fieldValues ?? []) as FieldOption[]).filter(Boolean).map(option => ({
        value: option.fieldValue,
        label: option.fieldValue,
        option,
      })),
    ),
  }
}

/** The popup of a field: opening it closes the keyboard. */
export function useFieldPopup(emit: (event: 'openPopup') => void) {
  const visible = ref(false)
  /** Lets a field mount its popup on first use, so that a long form opens sooner. */
  const wasOpened = ref(false)
  function open() {
    hideKeyboard()
    emit('openPopup')
    visible.value = wasOpened.value = true
  }
  return { visible, wasOpened, open }
}
