/*
 * Invents the clues of a project on first request and keeps them in memory. Each clue is drawn at
 * random with contact details, an owner and a follow-up history, and the first few are then
 * overlaid with fixed samples. Callers receive the kept list itself, so what they change in it
 * remains for later requests.
 */
import { makeName, makePhone } from './names'
import { people } from './people'
import { chance } from './random'
import { day, hour, stamp } from './time'

/** Somebody who may become a customer: imported, and given to a consultant. */
export interface Clue {
  id: string
  clueName: string
  cluePhone: string
  internationalAreaCode: string
  ownerUserId: string
  /** 0 invalid, 1 to follow, 2 following, 3 converted. */
  status: 0 | 1 | 2 | 3
  /** The status before it was set invalid. */
  restored: 1 | 2
  importTime: string
  /** 0 call, 1 SMS, 2 WeChat chat, 3 WeChat call, 4 enterprise chat, 5 another call. */
  followMethod?: number
  /** 0: the consultant began, 1: the other side. */
  followType?: 0 | 1
  followCount: number
  lastFollowTime: string
  connectedState?: number
  /** ms */
  duration?: number
  messagesNumber?: number
}

const lists = new Map<string, Clue[]>()

/** The first ones show what a card must be able to show. */
const samples: Partial<Clue>[] = [
  { clueName: '罗敏', followMethod: 0, connectedState: 1, duration: 125_000, followCount: 3, status: 2 },
  { clueName: '邓伟', followMethod: 0, connectedState: 0, followCount: 1, status: 2 },
  { clueName: '梁咏诗', cluePhone: '9123 4567', internationalAreaCode: '00852', followCount: 0, status: 1 },
  { clueName: '平台线索 0817', cluePhone: 'V8A-2201', followCount: 0, status: 1 },
  { clueName: '未留电话', cluePhone: '', followMethod: 2, messagesNumber: 14, followCount: 5, status: 2 },
  { clueName: '苏航', followMethod: 3, connectedState: 1, followCount: 2, status: 0 },
]

function draw(estateId: string): Clue[] {
  const luck = chance(Number(estateId) + 31)
  // The first owner gets all samples and at least four in ten of the others, so that one list is
  // well filled. Without any owner the id stays empty.
  const owners = people.settled(estateId)
  return Array.from({ length: estateId === '1102' ? 4000 : 64 }, (_, index): Clue => {
    // Between 1 hour and 60 days 9 hours ago. As the last follow-up is capped at one hour ago, it
    // never falls before the import.
    const imported = Date.now() - luck.between(0, 60) * day - luck.between(1, 9) * hour
    const followCount = luck.between(0, 4)
    const method = luck.between(0, 5)
    // Calls carry a connection state and a duration, the other methods a number of messages.
    const isCall = [0, 3, 5].includes(method)
    const sample = samples[index] ?? {}
    // A sample's count goes before the drawn one, even when it is 0: 梁咏诗 gets no follow-up time or
    // method, although 3 may have been drawn.
    const followed = sample.followCount ?? followCount
    return {
      id: `57${estateId}${String(index + 1).padStart(4, '0')}`,
      clueName: makeName(luck).name,
      cluePhone: makePhone(luck),
      internationalAreaCode: '0086',
      ownerUserId:
        owners[index < samples.length || luck.is(0.4) ? 0 : luck.between(0, owners.length - 1)]?.id ?? '',
      status: followCount ? (luck.is(0.12) ? 0 : 2) : 1,
      restored: followCount ? 2 : 1,
      importTime: stamp(imported),
      followCount,
      lastFollowTime: followed
        ? stamp(Math.min(Date.now() - hour, imported + luck.between(1, 20) * day))
        : '',
      ...(followed && {
        followMethod: method,
        followType: luck.is(0.3) ? 1 : 0,
        connectedState: isCall ? luck.pick([0, 1, 1, 1, 2]) : undefined,
        duration: isCall ? luck.between(0, 400) * 1000 : undefined,
        messagesNumber: isCall ? undefined : luck.between(1, 30),
      }),
      ...sample,
    }
  })
}

export const clues = {
  ofEstate(estateId: string): Clue[] {
    if (!lists.has(estateId)) lists.set(estateId, draw(estateId))
    return lists.get(estateId)!
  },
}
