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

let list: VisitApproval[] | undefined
function all() {
  if (list) return list
  const [waiting, rejected] = visits
    .ofEstate('1101')
    .filter(({ state, special }) => state === 'NO_AUDIO' && !special)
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
    const approval = { id: String(470001 + all().length), ...request }
    all().push(approval)
    return approval
  },
}
