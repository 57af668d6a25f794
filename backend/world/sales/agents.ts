import { makeName, makePhone } from '../names'
import { people } from '../people'
import { chance } from '../random'
import { day, hour, minute, stamp } from '../time'
import { channelIds } from './catalogue'
import { makeId, perEstate } from './perEstate'

/** Somebody who reports customers: the project's own channel staff, or a broker from outside. */
export interface Agent {
  id: string
  estateId: string
  kind: 'staff' | 'broker'
  name: string
  phone: string
  channelId: string
  /** The staff's team, or the broker's firm. */
  teamId: string
  /** Staff only: the person who signs in. The agent's id is that person's `moduleUserId`. */
  userId: string
  /** Brokers only: the staff member or consultant (`world.people`) who recruited them. */
  recruiterId: string
  bindTime: string
}

export const channelTeams = [
  { id: '6701', name: '渠道拓展部', parentId: '0' },
  { id: '6702', name: '拓客一组', parentId: '6701' },
  { id: '6711', name: '安家房产文三店', parentId: '0' },
  { id: '6712', name: '邻里置业滨江店', parentId: '0' },
  { id: '6713', name: '业主推荐官', parentId: '0' },
]

const ofEstate = perEstate((estateId): Agent[] => {
  const luck = chance(Number(estateId) + 54)
  const staff = people.ofEstate(estateId).filter(one => one.roles[estateId] === 'market')
  const recruiters = [...staff, ...staff, ...people.consultants(estateId).slice(0, 3)]
  const today = new Date().setHours(0, 0, 0, 0)
  const brokers = Array.from({ length: estateId === '1102' ? 120 : 24 }, (_, at): Agent => {
    const isOwner = at % 4 === 3
    return {
      id: makeId(54, estateId, at + 1),
      estateId,
      kind: 'broker',
      name: makeName(luck).name,
      phone: makePhone(luck),
      channelId: isOwner ? channelIds.owner : channelIds.broker,
      teamId: isOwner ? '6713' : luck.pick(['6711', '6712']),
      userId: '',
      recruiterId: recruiters[at % recruiters.length]?.id ?? '',
      // The first four were there before any customer, so that every report has a broker.
      bindTime: stamp(
        today - (at < 4 ? 400 : luck.between(1, 380)) * day + 9 * hour + ((at * 37) % 520) * minute,
      ),
    }
  })
  const own = staff.map((person, at): Agent => ({
    id: person.moduleUserId,
    estateId,
    kind: 'staff',
    name: person.name,
    phone: person.phone,
    channelId: channelIds.staff,
    teamId: at ? '6702' : '6701',
    userId: person.id,
    recruiterId: '',
    bindTime: stamp(Date.now() - 400 * day),
  }))
  return [...own, ...brokers]
})

export const agents = {
  ofEstate,
  find: (estateId: string, id: unknown) => ofEstate(estateId).find(one => one.id === String(id)),
  recruitedBy: (estateId: string, userId: string) =>
    ofEstate(estateId).filter(one => one.recruiterId === userId),
}
