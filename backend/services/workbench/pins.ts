/*
 * Keeps the entrances a person pins in an estate and lists them together with the pinned groups.
 * pinsOf creates the list on first use and returns the stored array itself, which save and cancel
 * change in place. Groups are not in that list: they are read from world.groups each time and told
 * apart by an id that begins with "group-".
 */
import type { PinnedEntrance } from '../../../src/services/top-trance'
import { keep } from '#backend/server/kept'
import { faceOf } from '#backend/records/customerRecords'
import { type Call, defineService, refuse } from '#backend/server/service'

interface Pin extends PinnedEntrance {
  id: string
  /**
   * A cancelled pin stays in the list with this set, so its id remains valid.
   */
  ifHidden: boolean
}

const lists = keep('pins', () => new Map<string, Pin[]>())
/**
 * Counter for new ids; the first one given is 711, clear of the built-in 701 to 704.
 */
let newest = 710

/** What a person has pinned in a project; a few entrances are there from the start. */
export function pinsOf({ user, session }: Call): Pin[] {
  const key = `${user.id} ${session.estateId}`
  if (!lists.has(key)) {
    const page = (id: string, name: string, path: string, icon: string): Pin => ({
      id,
      name,
      path,
      type: 'PAGE',
      source: 'PAGE',
      preset: 2,
      icon: `/oss/vazaviv/vorane/entrance-${icon}.png`,
      ifHidden: false,
    })
    const works = user.roles[session.estateId] === 'consultant'
    const list = [
      page('701', '开始接待', '/qvapp-aicard/receive/index', 'reception'),
      page('702', '新建客户', '/qvapp-customer/customer/create', 'user-plus'),
      page('703', '线索', '/qvapp-customer/clue/index', 'clue'),
    ]
    // Somebody's own entrance has no picture.
    if (user.id === '9013')
      list.push({ ...page('704', '本周到访', '/qvapp-aicard/visitGross/index', ''), icon: { url: '' } })
    // An empty list is stored too, so that a later call finds the key and does not start over.
    lists.set(key, works ? list : [])
  }
  return lists.get(key)!
}

/** Pinned groups stand among the other entrances. */
const pinnedGroups = ({ world, user, session }: Call): PinnedEntrance[] =>
  world.groups
    .of(user.id, session.estateId)
    .filter(group => group.pinned)
    .map(group => ({
      id: `group-${group.id}`,
      name: group.name,
      type: 'GROUP',
      source: 'GROUP',
      path: '/qvapp-customer/customer/cusGroup',
      bizId: group.id,
      preset: 1,
      icon: '/oss/vazaviv/vorane/entrance-group.png',
    }))

/** A pinned customer looks as in the customer's page, also after a new picture. */
const withFace =
  ({ world }: Call) =>
  (pin: Pin): Pin => {
    // The copy carries the customer's current picture; the stored pin keeps its own icon.
    const customer = pin.type === 'CUSTOMER' && world.customers.find(pin.bizId)
    return customer ? { ...pin, icon: faceOf(customer).url } : pin
  }

export default defineService({
  'GET /saas/app/page-config/top-up': call => {
    // Hidden pins are found as well, which gives the caller the id needed to show one again.
    const pin = pinsOf(call).find(pin => pin.path === call.query.path)
    return pin && { id: pin.id, ifHidden: pin.ifHidden }
  },
  'GET /saas/app/page-config/top-up/list': call => ({
    pinTopUps: [
      ...pinsOf(call)
        .filter(pin => !pin.ifHidden)
        .map(withFace(call)),
      ...pinnedGroups(call),
    ],
    displayConfig: { customerApplicationDisplay: call.user.roles[call.session.estateId] !== 'counselor' },
  }),
  'POST /saas/app/page-config/top-up/save': call => {
    const { topUpId, ...entrance } = call.body as PinnedEntrance
    const pins = pinsOf(call)
    // A topUpId that matches updates that pin and shows it again. Otherwise the path must be new,
    // and hidden pins still count as holding theirs.
    const known = topUpId && pins.find(pin => pin.id === topUpId)
    if (!known && pins.some(pin => pin.path === entrance.path)) refuse('400', '该入口已置顶')
    if (known) Object.assign(known, entrance, { ifHidden: false })
    else pins.push({ ...entrance, id: String(++newest), ifHidden: false })
  },
  'POST /saas/app/page-config/top-up/cancel::appTopUpId': call => {
    const { world, user, session, params } = call
    const group = world.groups
      .of(user.id, session.estateId)
      .find(group => `group-${group.id}` === params.appTopUpId)
    // Unpinning a group changes the group itself, not the person's list.
    if (group) return void (group.pinned = false)
    const pin =
      pinsOf(call).find(pin => pin.id === call.params.appTopUpId) ?? refuse('400', '该入口已取消置顶')
    pin.ifHidden = true
  },
  'POST /saas/app/page-config/config/click::id': () => undefined,
})
