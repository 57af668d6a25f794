import { world } from '../world'
import type { Customer } from '../world/customers'
import type { Follow } from '../world/follows'
import type { Recording } from '../world/recordings'

export type Contact = Pick<
  Follow,
  'id' | 'userId' | 'method' | 'type' | 'time' | 'connected' | 'duration' | 'count'
>

/** Calls and chats that were recorded are follow-ups too. */
const recorded = ({ id, userId, startTime, duration, messages }: Recording): Contact => ({
  id,
  userId,
  method: messages ? 2 : 0,
  type: 0,
  time: startTime,
  connected: messages ? 0 : 1,
  duration,
  count: messages?.length ?? 0,
})

/** The customer's follow-ups, including the calls and chats of `recordings` that have no record of their own. */
export function contactsOf(
  customer: Customer,
  recordings = world.recordings.followUps(customer.estateId),
): Contact[] {
  const follows = world.follows.ofCustomer(customer)
  // A follow-up that has been opened also has a recording under the same id.
  const others = recordings.filter(
    ({ id, kind, vorId }) =>
      kind === 'follow' && vorId === customer.vorId && !follows.some(follow => follow.id === id),
  )
  return [...follows, ...others.map(recorded)]
}
