import type { Ref } from 'vue'
import type { CustomField } from '@/qvapp-vrz/components/customFromItem/fields'
import { deepClone } from '@/utils/deepClone'
import { firstNumber } from '@/utils/phone'
import type { CustomerFields, DealHouseEntry, PersonFields } from './dealFields'

const isSamePerson = (one: PersonFields, other: PersonFields) =>
  one.name.fieldValue === other.name.fieldValue &&
  firstNumber(one.phones.fieldValue) === firstNumber(other.phones.fieldValue)
const valueOf = ({ fieldValue, cardNo }: CustomField) => JSON.stringify([fieldValue, cardNo])

/**
 * Stakeholders with a buyer's name and phone follow that buyer: what was corrected there is corrected here, except for
 * what was edited by hand, and a removed buyer is left out.
 */
export function useFollowingStakeholders(
  buyers: Readonly<Ref<CustomerFields[]>>,
  entries: Ref<DealHouseEntry[]>,
) {
  let known: { buyer: CustomerFields; before: CustomerFields }[] = []
  /** Call it when the stakeholders match the buyers, as after a load. */
  const rememberBuyers = () => void (known = buyers.value.map(buyer => ({ buyer, before: deepClone(buyer) })))

  /** Runs once the user moves on: a page that shows both calls it at every touch. */
  function followBuyers() {
    for (const entry of entries.value)
      entry.stakeholders = entry.stakeholders.filter(person => {
        const match =
          known.find(({ before }) => isSamePerson(before, person)) ??
          known.find(({ buyer }) => isSamePerson(buyer, person))
        if (!match) return true
        const { buyer, before } = match
        person.name.fieldValue = buyer.name.fieldValue
        for (const key of ['card', 'address'] as const) {
          const { fieldValue, cardNo, cardRepeatText } = buyer[key]
          if (valueOf(person[key]) === valueOf(before[key]))
            Object.assign(person[key], { fieldValue, cardNo, cardRepeatText })
        }
        return buyers.value.includes(buyer)
      })
    rememberBuyers()
  }
  return { rememberBuyers, followBuyers }
}
