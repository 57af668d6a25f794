/*
 * Lists the sales leads of the current project, changes their status, turns them into customers
 * and records phone calls. Access rests on `seen`, through which both the list and the single
 * lookups go. Handlers change the found clue object directly. Status 3 marks a converted clue and
 * bars it from status changes and a second conversion.
 */
import type { ClueQuery } from '../../../src/qvapp-customer/clue/api'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { clues, type Clue } from '#backend/world/clues'
import { stamp } from '#backend/world/time'
import { requireCustomer } from './customers'

const seen = ({ world, user, session }: Call) =>
  clues
    .ofEstate(session.estateId)
    .filter(clue => clue.ownerUserId === user.id || world.people.manages(user, session.estateId))

/**
 * Looks only among the clues the user may see, so one that belongs to a colleague gets the same
 * refusal as one that does not exist.
 */
const requireClue = (call: Call, id: unknown) =>
  seen(call).find(clue => clue.id === String(id)) ?? refuse('400', '线索不存在或已分配给其他员工')

/**
 * Without bounds everything passes, even an empty time; with either bound an empty time fails.
 * Both ends are inclusive and compared as text, so an end of '2025-03-02' leaves out '2025-03-02
 * 10:00:00'.
 */
const within = (time: string, start = '', end = '') =>
  (!start && !end) || Boolean(time && (!start || time >= start) && (!end || time <= end))

const holds = ({ clueName, cluePhone }: Clue, keyword: string) =>
  clueName.includes(keyword) || cluePhone.replace(/\s/g, '').includes(keyword.replace(/\s/g, ''))

export default defineService({
  'POST /customer/clue/page': (call: Call<ClueQuery>) => {
    const { keyword = '', statuses = [], ownerUserIds = [], ...times } = call.body
    const word = keyword.trim()
    const found = seen(call).filter(
      clue =>
        (!word || holds(clue, word)) &&
        (!statuses.length || statuses.map(Number).includes(clue.status)) &&
        (!ownerUserIds.length || ownerUserIds.map(String).includes(clue.ownerUserId)) &&
        within(clue.importTime, times.importTimeStart, times.importTimeEnd) &&
        within(clue.lastFollowTime, times.lastFollowTimeStart, times.lastFollowTimeEnd),
    )
    // Owner names are added after paging, so they are looked up just for the rows sent.
    const page = paged(found, call.body)
    const ownerName = ({ ownerUserId }: Clue) => call.world.people.find(ownerUserId)?.name ?? ''
    return { ...page, content: page.content.map(clue => ({ ...clue, ownerName: ownerName(clue) })) }
  },
  'POST /customer/clue/status': call => {
    const clue = requireClue(call, call.body.clueId)
    if (clue.status === 3) refuse('400', '该线索已转化为客户，不能修改状态')
    // The number sent only tells zero from the rest: zero sets the status to 0, anything else
    // brings back the one kept in `restored`.
    clue.status = Number(call.body.status) ? clue.restored : 0
  },
  'POST /customer/clue/convert-customer': call => {
    const { world, session } = call
    const clue = requireClue(call, call.body.clueId)
    const phone = clue.cluePhone.replace(/\s/g, '')
    if (!phone) refuse('400', '线索缺少手机号，请补充后再转化')
    if (clue.status === 3) refuse('400', '该线索已转化为客户')
    if (world.customers.byPhone(session.estateId, phone)) refuse('400', '该手机号已有客户，无法重复转化')
    const now = stamp()
    world.customers.add(session.estateId, {
      name: clue.clueName,
      phone,
      areaCode: clue.internationalAreaCode,
      consultantId: clue.ownerUserId,
      createTime: now,
      lastEventTime: now,
    })
    // Set last, so a refusal above leaves the clue open for another try.
    clue.status = 3
  },
  'POST /customer/follow/phone-record': call => {
    const { clueId, vorId } = call.body
    if (vorId)
      return call.world.follows.add(requireCustomer(call, vorId), { userId: call.user.id, method: 0 })
    const clue = requireClue(call, clueId)
    // A first call moves status 1 to 2, and `restored` along with it, so that a later switch off
    // and on returns to 2. For other statuses the spread of `false` adds nothing.
    Object.assign(clue, {
      followMethod: 0,
      followType: 0,
      followCount: clue.followCount + 1,
      lastFollowTime: stamp(),
      connectedState: 2,
      duration: 0,
      ...(clue.status === 1 && { status: 2, restored: 2 }),
    })
  },
})
