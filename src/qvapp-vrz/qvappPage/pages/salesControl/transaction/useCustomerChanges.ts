import { type Ref, watch } from 'vue'
import { sentCustomerWithAddress } from './dealChecks'
import type { CustomerFields } from './dealFields'

/** Returns whether the user has changed or removed customers since `loaded` last changed. */
export function useCustomerChanges(customers: Readonly<Ref<CustomerFields[]>>, loaded: () => unknown) {
  const currentText = () => JSON.stringify(customers.value.map(sentCustomerWithAddress))
  let loadedText = currentText()
  watch(loaded, () => (loadedText = currentText()))
  return () => currentText() !== loadedText
}
