/** What the user may create from the search. */
import { ref, shallowRef } from 'vue'
import { getCardFields, type CardFieldConfig } from '@/api/customerApi'
import { isLunexEdition } from '@/config/baseUrl'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { getShortcutGroupsByCategory } from '@/services/top-trance'
import { checkCardPermission } from '@/utils/cardPermission'

/**
 * A shortcut with exactly this path is what grants the right to create customers.
 */
export const createCustomerPage = '/qvapp-customer/customer/create'

/**
 * Starts both requests without waiting for them. Until they answer, creating customers is not
 * allowed and the field list is empty, so callers must follow the refs instead of reading them
 * once. The right to visitor orders is settled at the call.
 */
export function useCreateRights() {
  const canCreateVisitorOrder = ref(!isLunexEdition() && checkCardPermission('app:av:visit:create'))
  const allowCreateCustomer = ref(false)
  /** The fields that the customer cards show. */
  const itemConfig = shallowRef<CardFieldConfig[]>([])

  async function fetchCreateCustomerPermission() {
    const { id } = getEstateInfoSync()
    // Without an estate nothing is asked, and the right stays as it was.
    if (!id) return
    const { error, data } = await getShortcutGroupsByCategory(String(id))
    allowCreateCustomer.value =
      !error &&
      listOf(data).some(({ shortcuts }) => listOf(shortcuts).some(({ path }) => path === createCustomerPage))
  }

  async function loadFields() {
    // A failed request ends in the report, and the check below keeps the fields as they were.
    const answer = await getCardFields().catch(error => reportError('fields', error))
    if (answer) itemConfig.value = listOf(answer.data)
  }
  void fetchCreateCustomerPermission()
  void loadFields()
  return { canCreateVisitorOrder, allowCreateCustomer, itemConfig }
}
