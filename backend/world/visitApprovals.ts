/*
 * Keeps the requests to treat visits as special ones in a list that is built on first use and then
 * kept, so that what `start` adds stays. Two sample requests are made from existing unrecorded
 * visits.
 */
import { dayAt } from './time'
import { type Visit, visits } from './visits'

/** A request to treat a visit as a special one. */
export interface VisitApproval {
  id: string
  visit: Visit
  applicantId: string
  reason: string
  visitType?: string
  /** 10 approved, 20 rejected; absent while it waits. */
  state?: 10 | 20
}

/** When the waiting request was made. */
export const requestedAt = dayAt(-5, '18:20')

let list: VisitApproval[] | undefined
function all() {
  if (list) return list
  // The two latest in ascending order: the older is the rejected one, the newer waits. Both must
  // exist, as their `userId` is read at once.
  const [rejected, waiting] = visits
    .ofEstate('1101')
    .filter(({ state, special, startTime }) => state === 'NO_AUDIO' && !special && startTime < requestedAt)
    .sort((one, other) => one.startTime.localeCompare(other.startTime))
    .slice(-2)
  return (list = [
    { id: '470001', visit: waiting, applicantId: waiting.userId, reason: '来访量大来不及接', visitType: '1' },
    {
      id: '470002',
      visit: rejected,
      applicantId: rejected.userId,
      reason: '不听讲解',
      visitType: '0',
      state: 20,
    },
  ])
}

export const visitApprovals = {
  find: (id: unknown) => all().find(one => one.id === String(id)),
  isWaiting: (visit: Visit) => all().some(one => one.visit === visit && !one.state),
  start(request: Omit<VisitApproval, 'id'>): VisitApproval {
    // Ids follow the length of the list: after the two samples comes 470003.
    const approval = { id: String(470001 + all().length), ...request }
    all().push(approval)
    return approval
  },
}
