import type { Customer } from './customers'
import { people } from './people'
import { dayAt, day, msOf, stamp } from './time'

export type Authority = 'VIEW' | 'EDIT'
export interface Member {
  id: string
  userId: string
  authority: Authority
}

/** How a customer is opened to others: by name, and by a link. */
export interface Collaboration {
  id: string
  vorId: string
  members: Member[]
  linkSwitch: 0 | 1
  /** 0: collaborators, 1: the project, 2: everybody. */
  linkVisibility: number | null
  /** Days; 0 never ends. */
  linkExpire: number | null
  /** Since when the link holds; its token changes whenever it is closed. */
  linkTime: string
  tokens: number
}

const idOf = (vorId: string) => `37${vorId.slice(1)}`
let newest = 0

const make = (vorId: string, more: Partial<Collaboration> = {}): Collaboration => ({
  id: idOf(vorId),
  vorId,
  members: [],
  linkSwitch: 0,
  linkVisibility: null,
  linkExpire: null,
  linkTime: '',
  tokens: 1,
  ...more,
})

const all = new Map(
  [
    // Open to everybody who has the link.
    make('10100007', { linkSwitch: 1, linkVisibility: 2, linkExpire: 0, linkTime: dayAt(-2, '10:00') }),
    // A colleague's customers: open by link to the project, and by a link that has ended.
    make('10100017', { linkSwitch: 1, linkVisibility: 1, linkExpire: 0, linkTime: dayAt(-1, '10:00') }),
    make('10100018', { linkSwitch: 1, linkVisibility: 2, linkExpire: 1, linkTime: dayAt(-5, '10:00') }),
  ].map(one => [one.vorId, one]),
)
/** Who came by a link, by customer. */
const readers = new Set<string>()

function of(customer: Customer): Collaboration {
  if (!all.has(customer.vorId)) all.set(customer.vorId, make(customer.vorId))
  const collaboration = all.get(customer.vorId)!
  // Who was made a collaborator with the customer, or before this record.
  for (const userId of customer.sharedIds)
    if (!collaboration.members.some(member => member.userId === userId))
      collaboration.members.push({ id: `38${++newest}`, userId, authority: 'VIEW' })
  collaboration.members = collaboration.members.filter(({ userId }) => customer.sharedIds.includes(userId))
  return collaboration
}

const tokenOf = ({ id, tokens }: Collaboration) => `${id}-${tokens}`

function linkState(collaboration: Collaboration, token: unknown): 'valid' | 'invalid' | 'expired' {
  const { linkSwitch, linkExpire, linkTime } = collaboration
  if (!linkSwitch || token !== tokenOf(collaboration)) return 'invalid'
  return linkExpire && msOf(linkTime) + linkExpire * day < Date.now() ? 'expired' : 'valid'
}

export const collaborations = {
  of,
  find: (id: unknown) => [...all.values()].find(one => one.id === String(id)),
  tokenOf,
  linkState,
  hasOpenLink: (collaboration: Collaboration) => linkState(collaboration, tokenOf(collaboration)) === 'valid',

  invite(customer: Customer, userId: string, authority: Authority) {
    if (!customer.sharedIds.includes(userId)) customer.sharedIds.push(userId)
    of(customer).members.find(member => member.userId === userId)!.authority = authority
  },
  remove(customer: Customer, userIds: string[]) {
    customer.sharedIds = customer.sharedIds.filter(id => !userIds.includes(id))
  },
  setLink(
    collaboration: Collaboration,
    link: Pick<Collaboration, 'linkSwitch' | 'linkVisibility' | 'linkExpire'>,
  ) {
    if (collaboration.linkSwitch && !link.linkSwitch) collaboration.tokens += 1
    Object.assign(collaboration, link, { linkTime: stamp() })
  },

  /** Lets the holder of a good link in; a link for collaborators opens to nobody else. */
  enter(customer: Customer, userId: string, token: unknown): boolean {
    const collaboration = of(customer)
    const isOpen = linkState(collaboration, token) === 'valid' && Boolean(collaboration.linkVisibility)
    if (isOpen) readers.add(`${customer.vorId} ${userId}`)
    return isOpen
  },
  /** Came by a link that still holds. Customers of the public pool are open to everybody of their project. */
  reads(customer: Customer, userId: string): boolean {
    const isLinked = readers.has(`${customer.vorId} ${userId}`) && collaborations.hasOpenLink(of(customer))
    const { roles } = people.find(userId) ?? people.guest
    return isLinked || (!customer.consultantId && customer.estateId in roles)
  },
  rightOf(customer: Customer, userId: string): Authority | 'NONE' {
    const member = of(customer).members.find(one => one.userId === userId)
    return member?.authority ?? (collaborations.reads(customer, userId) ? 'VIEW' : 'NONE')
  },
}
