/** What happened to a customer: follow-ups, visits, assignments, and what they viewed online. */
import type { FollowHistory } from '@/qvapp-vrz/util/api/customerHistory'
import { customerEnums } from '@/qvapp-vrz/util/customerEnums'
import { dayDurationText } from '@/qvapp-vrz/util/traceTexts'
import { requireVisibleOpportunity } from '#backend/records/sales/access'
import { type Call, defineService, modulePaged } from '#backend/server/service'
import { type Follow, follows } from '#backend/world/follows'
import { people } from '#backend/world/people'
import { contents, type ContentView } from '#backend/world/sales/contents'
import { estateClues } from '#backend/world/sales/estateClues'
import type { Opportunity } from '#backend/world/sales/opportunities'
import { later, minute } from '#backend/world/time'
import { visits } from '#backend/world/visits'

const nameOf = (userId: string) => people.find(userId)?.name ?? '系统'

const followTypeOf = ({ method, type }: Follow) => (method ? 23 : type ? 21 : 22)

function followHistory(call: Call): FollowHistory {
  const { customer, followUps } = requireVisibleOpportunity(call, call.query.oppId)
  const entry = (followType: number, followTime: string, userId: string, followContent: string) => ({
    followType,
    followTime,
    saleName: nameOf(userId),
    followContent,
  })
  const contacts = [
    ...followUps.map(one => ({
      ...entry(one.followType, one.time, one.userId, one.content),
      images: one.images,
    })),
    ...follows.withoutNote(customer).map(one => {
      const text = [1, 2].includes(one.method)
        ? `与客户沟通${one.count}条消息`
        : one.connected
          ? `通话${dayDurationText(one.duration / 1000)}`
          : `${one.method ? '语音' : '电话'}未接通`
      return {
        ...entry(followTypeOf(one), one.time, one.userId, text),
        recordId: one.duration ? one.id : undefined,
      }
    }),
  ]
  const stays = visits
    .ofCustomer(customer.vorId)
    .map(one => entry(one.ordinal > 1 ? 32 : 31, one.startTime, one.userId, `第${one.ordinal}次到访`))
  const followList = [...contacts, ...stays].sort((a, b) => b.followTime.localeCompare(a.followTime))
  return { followCount: contacts.length, visitCount: stays.length, followList }
}

/** `locusType` 1 are follow-ups, 2 assignments; the rest shows under "all" only. Oldest first. */
function locusOf(one: Opportunity) {
  const { customer } = one
  const row = (locusType: number, locusTime: string | undefined, locusTitle: string, locusDesc: string) =>
    locusTime ? [{ locusType, locusTime, locusTitle, locusDesc }] : []
  const typeText = (followType: number) => customerEnums.followType[followType] ?? '跟进'
  const assignments = [
    ...one.formerAssignments,
    { userId: customer.consultantId, time: one.assignTime, way: one.assignWay },
  ]
  return [
    row(0, customer.createTime, '新增客户', `${customer.name}成为本项目客户`),
    ...assignments.map(({ userId, time, way }) =>
      row(2, userId && time, way, `由置业顾问${nameOf(userId)}跟进`),
    ),
    ...one.poolMoves.map(move =>
      row(2, move.time, '移入公客池', `${nameOf(move.userId)}${move.way}：${move.reason}`),
    ),
    row(2, one.dustbinMove?.time, '移入垃圾箱', one.dustbinMove?.way ?? ''),
    ...visits
      .ofCustomer(customer.vorId)
      .map(visit =>
        row(
          1,
          visit.startTime,
          visit.ordinal > 1 ? '复访' : '首访',
          `第${visit.ordinal}次到访，${nameOf(visit.userId)}接待`,
        ),
      ),
    ...follows
      .withoutNote(customer)
      .map(follow =>
        row(1, follow.time, typeText(followTypeOf(follow)), `${nameOf(follow.userId)}与客户沟通`),
      ),
    ...one.followUps.map(follow =>
      row(1, follow.time, typeText(follow.followType), `${nameOf(follow.userId)}：${follow.content}`),
    ),
    ...one.suggestions.map(note => row(0, note.time, '盘客建议', `${nameOf(note.userId)}：${note.content}`)),
    row(0, one.exemption?.time, '设为免逾期', one.exemption?.reason ?? ''),
    row(0, customer.reserveTime, '认筹', '客户完成认筹'),
    row(0, customer.subscribeTime, '认购', '客户完成认购'),
    row(0, customer.signTime, '签约', '客户完成签约'),
  ]
    .flat()
    .sort((a, b) => a.locusTime.localeCompare(b.locusTime))
}

/** A visitor's `userId` is the id of their clue. */
function visitorOf({ body, session }: Call) {
  const clue = estateClues.find(session.estateId, body.userId)
  const views = clue
    ? contents.viewsOf(clue).filter(view => !body.contentId || view.content.id === String(body.contentId))
    : []
  return { clue, firstTime: views[0]?.time ?? '', views: body.rank === 'asc' ? views : [...views].reverse() }
}

const dayGroup = (date: string, views: ContentView[]) => ({
  date,
  totalDurationTimes: views.reduce((sum, view) => sum + view.seconds, 0),
  details: views.map(view => ({
    traceId: view.id,
    typeT: view.content.title,
    time: dayDurationText(view.seconds),
  })),
})

export default defineService({
  'GET /vazaviv-crm/crm/customer-center/common/v1/followHistory': followHistory,
  'GET /vazaviv-crm/crm/customer-center/common/v2/followHistory': followHistory,
  'GET /vazaviv-crm/locus/v1/locus': call => {
    const { oppId, locusType, order } = call.query
    const rows = locusOf(requireVisibleOpportunity(call, oppId)).filter(
      row => !locusType || row.locusType === Number(locusType),
    )
    return modulePaged(order === 'asc' ? rows : rows.reverse(), call.query)
  },
  'POST /vazaviv-statistics/cdp/v1/behavior-trace': call => {
    const { firstTime, views } = visitorOf(call)
    const page = modulePaged([...new Set(views.map(view => view.time.slice(0, 10)))], call.body)
    const groups = page.data.map(date =>
      dayGroup(
        date,
        views.filter(view => view.time.startsWith(date)),
      ),
    )
    return { ...page, data: { firstTime, groups } }
  },
  'POST /vazaviv-statistics/cdp/v1/behavior-trace-detail': call => {
    const { clue, views } = visitorOf(call)
    const consultant = people.find(clue?.consultantId ?? '')
    return views
      .filter(view => call.body.ids?.includes(view.id))
      .map(({ time, seconds, forwards, content }) => ({
        links: [
          { avatar: consultant?.avatar.url, content: `${consultant?.name ?? '项目'} 分享` },
          ...Array.from({ length: forwards }, () => ({ avatar: '', content: '微信好友 转发' })),
          { avatar: clue?.customer?.avatar.url, content: `${clue?.nickName} 查看` },
        ].map((link, at, all) => ({ ...link, time: later(time, (at + 1 - all.length) * 25 * minute) })),
        detail: [
          { time: time.slice(11), event: '打开', content: `《${content.title}》`, txt: '' },
          {
            time: later(time, seconds * 1000).slice(11),
            event: '离开',
            content: '',
            txt: `共停留${dayDurationText(seconds)}`,
          },
        ],
      }))
  },
})
