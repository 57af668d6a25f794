import { pageStack, type ThisPage } from '@/platform/pages'

export const customerPage = 'qvapp-customer/detail/index'

/** Going back then leads to the customer. */
export function isCustomerBeneath({ entry }: ThisPage) {
  const stack = pageStack()
  return stack[stack.findIndex(({ id }) => id === entry.id) - 1]?.route === customerPage
}
