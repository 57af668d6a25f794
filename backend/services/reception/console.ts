/*
 * Runs a badge reception from its start to its end and the clean-up afterwards. A reception may
 * begin without a customer; matching ties it to a visit, whose id it then carries, and one that
 * ends unmatched stays unsettled until it is matched or ignored. Other routes look for a customer
 * who has arrived for the user, correct times, and keep the pinned page entries and the automatic
 * recording switch.
 */
import type { StartReceptionRequest } from '@/qvapp-aicard/receive/api'
import { requireReception, virtualVisitRecord, visitWithCustomer } from '#backend/records/virtualVisitRecords'
import { keep } from '#backend/server/kept'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { stamp } from '#backend/world/time'
import type { BadgeReception } from '#backend/world/virtualVisits'
import { pinsOf } from '../workbench/pins'

/** Starting, ending and listing the user's own receptions. */

const own = ({ world, user, session }: Call) => world.virtualVisits.ofUser(user.id, session.estateId)
const running = ({ world, user, session }: Call) => world.virtualVisits.running(user.id, session.estateId)
/**
 * An empty id means that no visit is matched yet. Running receptions are left out, since they may
 * still be matched.
 */
const isUnsettled = (one: BadgeReception) => !one.id && !one.isIgnored && one.state !== 'IN_SERVICE'

/**
 * Shared by the three closing routes. It returns the reception so that manual-end can flag it
 * after all checks have passed.
 */
function end(call: Call, id: unknown) {
  const reception = requireReception(call, id)
  if (reception.userId !== call.user.id) refuse('403', '只能结束自己的接待')
  if (reception.state !== 'IN_SERVICE') refuse('400', '接待已结束')
  call.world.virtualVisits.end(reception)
  return reception
}

function start(call: Call<StartReceptionRequest>) {
  const { world, user, session, body } = call
  // Without a customer id the reception starts anonymously; an id that is given but unknown is
  // refused.
  const customer = body.customerId
    ? (world.customers.byAivoice(body.customerId) ?? refuse('400', '客户不存在'))
    : undefined
  if (customer && customer.estateId !== session.estateId) refuse('400', '客户不在当前项目，请切换项目后接待')
  // The last visit decides both whether somebody is already receiving the customer and, further
  // down, whether a waiting visit can be taken over.
  const last = customer && world.visits.ofCustomer(customer.vorId).at(-1)
  if (last?.state === 'IN_SERVICE') refuse('400', `${world.people.get(last.userId).name}正在接待该客户`)
  const before = running(call)
  if (before && !body.hasCloseLast) refuse('400', '当前有接待正在进行，请先结束')
  // The running reception is ended only after all the refusals above, so a rejected start leaves
  // it untouched.
  if (before) world.virtualVisits.end(before)
  const reception = world.virtualVisits.start(user.id, session.estateId)
  // A visit already waiting for this user is matched instead of adding a second one. Otherwise a
  // visit is added only on request, and without `hasCreateVisit` the reception stays unmatched.
  if (last && last.userId === user.id && world.virtualVisits.isWaiting(last))
    world.virtualVisits.match(reception, last)
  else if (customer && body.hasCreateVisit) {
    const { receptionId, startTime } = reception
    // The new visit takes over the id and start time of the reception, so both tell the same
    // beginning.
    const visit = world.visits.add(customer, { receptionId, startTime, userId: user.id, state: 'IN_SERVICE' })
    world.virtualVisits.match(reception, visit)
  }
}

const autoReceive = keep('automatic reception', () => new Set<string>())

const agreement = `一、录音目的
开启后，客户在案场完成来访登记时，您佩戴的工牌将自动开始录音。录音仅用于接待复盘、服务质量改进和客户跟进。

二、告知义务
请在接待开始时告知客户本次沟通将被录音。客户不同意的，请立即在本页结束接待。

三、保存与使用
录音及其转写文本由您所在的企业保存和管理，仅对有权限的人员开放。请勿将录音用于工作以外的用途或转发给无关人员。

四、关闭方式
您可以随时在“隐私保护”中关闭自动录音，关闭后需手动开始每一次接待。

五、免责说明
因未履行告知义务、未及时结束接待或私自传播录音造成的后果，由使用人自行承担。`

export default defineService({
  'POST /ai-voice/app/virtually/visit/record': call => {
    // Status 0, as number or text, narrows the list to unsettled receptions; other values show
    // all.
    const isWaitingOnly = String(call.body.status) === '0'
    const page = paged(
      own(call).filter(one => !isWaitingOnly || isUnsettled(one)),
      call.body,
    )
    // Records are built after paging, for the rows of this page alone.
    return { ...page, content: page.content.map(one => virtualVisitRecord(one, call.user)) }
  },
  'GET /ai-voice/app/virtually/visit/running': call => {
    const reception = running(call)
    return reception && virtualVisitRecord(reception, call.user)
  },
  'GET /ai-voice/app/virtually/visit/status/info': call => {
    const reception = running(call)
    if (!reception) return { title: '暂无接待', serviceStatus: -1 }
    // An unmatched reception has no customer to find, so the title then ends without a name.
    const name = call.world.customers.find(reception.vorId)?.name ?? ''
    return { title: `正在接待${name}`, serviceStatus: 10, startVisitTime: reception.startTime }
  },

  'POST /ai-voice/app/virtually/visit/virtually-visit/start': start,
  'POST /ai-voice/app/virtually/visit/virtually-visit/close': call => void end(call, call.body.virtuallyId),
  'PUT /ai-voice/app/virtually/visit/close-virtually-visit': call => void end(call, call.query.id),
  'PUT /ai-voice/app/virtually/visit/manual-end': call => void (end(call, call.query.id).isManualEnd = true),

  'POST /ai-voice/app/virtually/visit/change-time': call => {
    const reception = requireReception(call, call.body.id)
    const { startTime, endTime } = call.body
    if (!reception.endTime) refuse('400', '接待尚未结束，不能校正时间')
    if (!(startTime < endTime)) refuse('400', '开始时间必须早于结束时间')
    // An end in the future is cut to the present: at 15:30, a range of 14:00 to 16:00 becomes
    // 14:00 to 15:30. Comparing as text relies on stamps that sort like the times they stand for.
    const times = { startTime, endTime: endTime < stamp() ? endTime : stamp() }
    // With a matched visit the change goes through the visits, which own the times then; without
    // one the reception is written directly.
    const visit = call.world.visits.find(reception.id)
    if (visit) call.world.visits.reschedule(visit, times)
    else Object.assign(reception, times)
  },
  'PUT /ai-voice/app/virtually/visit/ignore-audio': call =>
    void (requireReception(call, call.query.id).isIgnored = true),
  'PUT /ai-voice/app/virtually/visit/ignore-audio-all': call => {
    for (const reception of own(call).filter(isUnsettled)) reception.isIgnored = true
  },
  'GET /ai-voice/app/customer/virtually/segment/audio': () => undefined,

  'GET /vorane-audio/app/virtually/visit/virtually-visit-detail:range-of': ({ world, user, session }) => {
    const arrival = world.virtualVisits.arrival(user.id, session.estateId)
    return arrival && visitWithCustomer(arrival, user)
  },
  'GET /vorane-audio/app/virtually/visit/virtually-visit-detail:range-of-all': call => {
    const { world, user, session } = call
    const reception = requireReception(call, call.query.id)
    const visitors = world.virtualVisits.visitorsDuring(reception)
    const arrival = world.virtualVisits.arrival(user.id, session.estateId)
    // The user's own arrival takes precedence over the first visitor and decides the popup type.
    // With no visitors at all, nothing is returned and there is no popup.
    const waiting = visitors.find(visit => visit === arrival)
    const visit = waiting ?? visitors[0]
    return (
      visit && {
        popupType: waiting ? 'RECEIVE_IMMEDIATELY' : 'RECEPTION_BY_OTHERS',
        visitDetailRespVo: visitWithCustomer(visit, user),
        virtuallyVisitId: reception.receptionId,
      }
    )
  },

  'POST /ai-voice/app/virtually/visit/top': call => {
    const pins = pinsOf(call)
    // Pins are recognised by path, so pinning a page again reveals the hidden entry rather than
    // adding a duplicate.
    const known = pins.find(({ path }) => path === call.body.path)
    if (known) known.ifHidden = false
    else pins.push({ ...call.body, id: '700', source: 'PAGE', preset: 2, ifHidden: false })
  },
  'GET /ai-voice/app/virtually/visit/app-page-config/cancel': call => {
    const pin =
      pinsOf(call).find(({ id }) => id === call.query.appTopUpId) ?? refuse('400', '该入口已取消置顶')
    // Hiding keeps the entry in the list, where a later pin request finds it by its path.
    pin.ifHidden = true
  },

  'GET /vorane-audio/sysConfig/agreement': () => agreement,
  'GET /vorane-audio/sysConfig/auto-receive': ({ user }) => autoReceive.has(user.id),
  'POST /vorane-audio/sysConfig/auto-receive': ({ user, body }) =>
    void (body.enabled ? autoReceive.add(user.id) : autoReceive.delete(user.id)),
})
