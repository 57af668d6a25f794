import { authorityOf } from '#backend/records/customerRecords'
import { type Call, refuse } from '#backend/server/service'
import { collaborations } from '#backend/world/collaborations'
import type { Customer } from '#backend/world/customers'

/** Why the customer's link isn't meant for this viewer; empty when it is. */
export function audienceRefusal(call: Call, customer: Customer): string {
  const { linkVisibility } = collaborations.of(customer)
  if (linkVisibility === 2 || authorityOf(call, customer) === 'EDIT') return ''
  if (customer.sharedIds.includes(call.user.id)) return ''
  if (!linkVisibility) return '该链接仅协作者可查看，请登录App后打开'
  return customer.estateId in call.user.roles ? '' : '该链接仅项目成员可查看，请登录App后打开'
}

/** The customer, when a link to them is open to this viewer. */
export function requireLinked(call: Call, customer: Customer | undefined): Customer {
  if (!customer || !collaborations.hasOpenLink(collaborations.of(customer))) refuse('403', '链接已失效')
  const refusal = audienceRefusal(call, customer)
  return refusal ? refuse('403', refusal) : customer
}
