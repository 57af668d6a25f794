import { type Ref, watch } from 'vue'
import type { CustomField } from '@/qvapp-vrz/components/customFromItem/fields'
import { buyerOf, type CustomerFields, type DealHouseEntry } from './dealFields'

const valueOf = ({ fieldValue, cardNo }: CustomField) => JSON.stringify([fieldValue, cardNo])

/**
 * For a page that edits buyers and stakeholders at once: a corrected buyer is corrected among the stakeholders too,
 * except for fields that were edited there by hand.
 */
export function useFollowingStakeholders(buyers: Ref<CustomerFields[]>, entries: Ref<DealHouseEntry[]>) {
  let links: { source: CustomField; target: CustomField; value: string }[] = []

  // People are matched once per load, because a half-typed number matches nobody.
  const link = () =>
    entries.value.flatMap(({ stakeholders }) =>
      stakeholders.flatMap(person => {
        const buyer = buyerOf(person, buyers.value, stakeholders)
        if (!buyer) return []
        return (['name', 'card', 'address'] as const).map(key => ({
          source: buyer[key],
          target: person[key],
          value: valueOf(buyer[key]),
        }))
      }),
    )

  function follow() {
    links = links.filter(({ target, value }) => valueOf(target) === value)
    for (const one of links) {
      const { fieldValue, cardNo } = one.source
      const value = valueOf(one.source)
      if (value === one.value) continue
      Object.assign(one.target, { fieldValue, cardNo, cardRepeatText: '' })
      one.value = value
    }
  }

  watch(
    buyers,
    (list, before) => {
      if (list !== before) links = link()
      follow()
    },
    { deep: true },
  )
}
