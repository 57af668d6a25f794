import { shallowRef, type Ref } from 'vue'
import { sameId } from '@/utils/ids'
import type { FieldTag } from '@/utils/portraitFields'

export interface Entry {
  field: string
  value: any
  /** Who was on the order. */
  customer?: { id: string; tags?: FieldTag[]; problem?: object }
}

/** What was entered on the visitor order, kept per customer: it returns when the same customer is selected again. */
export function useEntries(customer: Readonly<Ref<Entry['customer']>>) {
  const entries = shallowRef<Entry[]>([])
  const isOwn = (entry: Entry) =>
    customer.value ? sameId(customer.value.id, entry.customer?.id) : !entry.customer

  return {
    /** Entered for the customer on the order, or for nobody on file while there is none. */
    own: (field: string) => entries.value.find(entry => entry.field === field && isOwn(entry)),
    newest: (field: string) => entries.value.findLast(entry => entry.field === field),
    enter(field: string, value: unknown) {
      const others = entries.value.filter(entry => entry.field !== field || !isOwn(entry))
      entries.value = [...others, { field, value, customer: customer.value }]
    },
  }
}
export type Entries = ReturnType<typeof useEntries>
