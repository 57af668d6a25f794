/*
 * Finds the page under a given one in the stack, to tell whether going back leads to the customer
 * page.
 */
import { pageStack, type ThisPage } from '@/platform/pages'

export const customerPage = 'qvapp-customer/detail/index'

/** Where going back leads. */
export function routeBeneath({ entry }: ThisPage) {
  const stack = pageStack()
  // The lowest page gives index -1 and one not in the stack -2; both yield undefined.
  return stack[stack.findIndex(({ id }) => id === entry.id) - 1]?.route
}
export const isCustomerBeneath = (page: ThisPage) => routeBeneath(page) === customerPage
