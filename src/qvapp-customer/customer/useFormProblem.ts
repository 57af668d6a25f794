import type { Ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import type { PortraitField } from '@/utils/portraitFields'

/** The first thing that is missing or wrong in a form. */
export interface FormProblem {
  /** The row's name in `data-row`, or the portrait field's. */
  row: string
  message: string
  field?: PortraitField
}

/** Says what is wrong, and brings its row into view. */
export function useFormProblem(
  errors: Ref<Record<string, string>>,
  portrait: Ref<{ show(field: PortraitField): unknown } | null>,
) {
  const page = usePage()
  return ({ row, message, field }: FormProblem) => {
    errors.value = { [row]: message }
    showToast(message)
    if (field) return void portrait.value?.show(field)
    const line = page.find(`[data-row="${row}"]`)
    line?.scrollIntoView({ block: 'center', behavior: 'smooth' })
    line?.querySelector('input')?.focus({ preventScroll: true })
  }
}
