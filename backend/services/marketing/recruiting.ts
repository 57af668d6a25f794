/** Recruiting brokers: the invitation, the page behind its code, and who came of it. */
import { blockResponse } from '#backend/assets/webPages'
import type { BrokerRecord, BrokerReport } from '@/qvapp-vrz/util/api/brokerRecords'
import { reportedPhone } from '#backend/records/desk/visits'
import { codeUrl } from '#backend/records/marketing/cards'
import { isWithin, matchesKeyword, reporterOf } from '#backend/records/marketing/reports'
import { keep } from '#backend/server/kept'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import { agents } from '#backend/world/sales/agents'
import { channelIds } from '#backend/world/sales/catalogue'
import { makeId } from '#backend/world/sales/perEstate'
import { reports } from '#backend/world/sales/reports'
import { stamp, toMinute } from '#backend/world/time'

/**
 * Staff invite brokers with a personal code and follow what comes of it. The code leads to a join
 * page whose address carries the project and the inviter; posting its form adds a broker with the
 * inviter's user id as recruiterId. The counts and lists start from that link: brokers are found
 * by their recruiter, and reports through the recruiter of whoever made them. Each user's poster
 * background is stored apart from this, under the user id.
 */
const backgrounds = keep('recruitment backgrounds', () => new Map<string, string>())

const brokersOf = ({ session, user }: Call) => agents.recruitedBy(session.estateId, user.id)
/**
 * The recruiter is read from the reporter, not from the report, so the result depends on whom the
 * reporter belongs to at the time of the call.
 */
const reportsOf = ({ session, user }: Call) =>
  reports.ofEstate(session.estateId).filter(report => reporterOf(report).recruiterId === user.id)

/**
 * The form has no action, so the browser posts to the address it was loaded from; the GET and POST
 * routes of the join page must therefore share one path.
 */
const form =
  '<form method="post"><h2>姓名</h2><input name="name" aria-label="姓名" required><h2>手机号</h2>' +
  '<input name="phone" type="tel" aria-label="手机号" pattern="1\\d{10}" required><button class="main">注册</button></form>'

/**
 * An invitation holds as long as the inviter has a role in the project named in the path; without
 * one, both showing and sending the form are refused.
 */
function inviterOf({ params }: Call) {
  const person = people.find(params.userId)
  return person?.roles[params.estateId] ? person : refuse('400', '邀请已失效')
}

export default defineService({
  'GET /vazaviv-report/agent-sale-ref/recruit-count': call => brokersOf(call).length,
  'GET /vazaviv-report/agent-sale-ref/v2/recruit-count': call => ({
    recruitAgentCount: brokersOf(call).length,
    recruitAgentRepCount: reportsOf(call).length,
  }),
  'GET /vazaviv-report/agent-sale-ref/background': ({ user }) => ({ url: backgrounds.get(user.id) ?? '' }),
  'POST /vazaviv-report/agent-sale-ref/background': ({ user, body }) =>
    void backgrounds.set(user.id, String(body.url)),
  // Owners who recommend friends were customers first.
  'POST /vazaviv-report/agent-sale-ref/self-agent': call => {
    const { keyWord, relateSaleType } = call.body
    // Without relateSaleType both kinds stay; '1' keeps brokers of the owner channel and another
    // value keeps the rest. The filter yields a new array, so sorting does not reorder the source
    // list.
    const rows = brokersOf(call)
      .filter(
        broker =>
          matchesKeyword(broker, keyWord) &&
          (!relateSaleType || (broker.channelId === channelIds.owner) === (relateSaleType === '1')),
      )
      .sort((a, b) => b.bindTime.localeCompare(a.bindTime))
      .map(({ id, name, phone, bindTime }): BrokerRecord => ({
        agentId: id,
        agentName: name,
        agentPhone: phone,
        avatar: '',
        recruitTime: bindTime,
      }))
    return modulePaged(rows, call.body)
  },
  'POST /vazaviv-report/agent-sale-ref/c/sale-recruit-agent-rep-page': call => {
    const { agentId, keyWord, repShowStatus, repStartTime, repEndTime } = call.body
    const rows = reportsOf(call)
      .filter(
        report =>
          (!agentId || report.agentId === agentId) &&
          matchesKeyword(report, keyWord) &&
          isWithin(report.time, repStartTime, repEndTime),
      )
      .sort((a, b) => b.time.localeCompare(a.time))
      .map((report): BrokerReport => ({
        repId: report.id,
        repName: report.name,
        repPhone: reportedPhone(report),
        repAvatar: report.customer?.avatar.url,
        status: reports.statusOf(report),
        repTime: toMinute(report.time),
        agentName: reporterOf(report).name,
      }))
    // The status is computed while the rows are built, so this filter runs on finished rows. It
    // has to come before paging, or pages would come out short.
    return modulePaged(
      rows.filter(row => !repShowStatus?.length || repShowStatus.includes(row.status)),
      call.body,
    )
  },

  'GET /api/v3/qr/invitation': ({ origin, session, user }) =>
    codeUrl(origin, `/web/join/${session.estateId}/${user.id}`),
  'GET /web/join/:estateId/:userId': call => blockResponse(`${inviterOf(call).name}邀请您成为经纪人`, form),
  'POST /web/join/:estateId/:userId': call => {
    const recruiterId = inviterOf(call).id
    const { estateId } = call.params
    const [name, phone] = [String(call.body?.name ?? '').trim(), String(call.body?.phone ?? '')]
    const all = agents.ofEstate(estateId)
    // The browser's pattern can be bypassed, so the rule is checked again here. A missing body
    // gives empty texts and a name of spaces is trimmed to nothing; both bring the form back.
    if (!name || !/^1\d{10}$/.test(phone)) return blockResponse('请填写姓名和正确的手机号', form)
    if (all.some(agent => agent.phone === phone)) return blockResponse('该手机号已经注册', '')
    // The id is made from the number after the current length, 13 for a list of 12, so agents must
    // not be dropped from the list.
    all.push({
      id: makeId(54, estateId, all.length + 1),
      estateId,
      kind: 'broker',
      name,
      phone,
      channelId: channelIds.broker,
      teamId: '6711',
      userId: '',
      recruiterId,
      bindTime: stamp(),
    })
    return blockResponse('注册成功', '<p>您现在可以向项目推荐客户了。</p>')
  },
})
