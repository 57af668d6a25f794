/*
 * Pairs the visit, customer detail and approval pages with accounts, queries and expected texts.
 * The names to look for are read from the sample world where possible, so they follow the data.
 * These lookups run on load and need the customer and the approval to exist.
 */
import type { Tour } from '../tour'
import { world } from '../world'
import { visitApprovals } from '../world/visitApprovals'

/**
 * The cases using visitId expect this customer's name, so the two constants must stay a matching
 * pair.
 */
const customer = world.customers.find('10100001')!
const visitId = '601000012'
/**
 * Three list pages spread this and add only their text. `as const` keeps 'manager' a literal type,
 * which it would otherwise lose on the way into the entries.
 */
const manager = { as: 'manager', query: { type: 1, userId: '9001' } } as const
/**
 * Goes from the approval to the person who applied, since the approval page puts that name in its
 * title. A missing approval would throw here.
 */
const applicant = world.people.get(visitApprovals.find('470001')!.applicantId)

/**
 * The customerDetail case expects the visit number with LF in front, LF601000012. Approval 470001
 * appears twice: the manager sees the request, and the entry without `as` is told it is not the
 * approver.
 */
export default {
  'qvapp-aicard/visitorDetail/customer': [
    { query: { id: visitId, hasServiceScore: true }, shows: '执行率：' },
    { query: { id: visitId, hasImChat: 'im' }, as: 'manager', shows: customer.name },
    { query: { id: 'gone' }, shows: '来访单不存在' },
  ],
  'qvapp-aicard/visitorDetail/recording': { query: { visitId, fromThird: 1 }, shows: customer.name },
  'qvapp-aicard/visitorDetail/analysisModel': { query: { visitId, cardId: 1 }, shows: '地铁距离' },
  'qvapp-aicard/customerDetail/index': { query: { id: customer.aivoiceId }, shows: `LF${visitId}` },
  'qvapp-aicard/customerDetail/communication': { query: { type: 2 }, shows: '暂无记录' },
  'qvapp-aicard/visitGross/index': { as: 'manager', query: { type: 1 }, shows: '许诺' },
  'qvapp-aicard/aiCard/visitList': { ...manager, shows: '许诺' },
  'qvapp-aicard/aiCard/archivesList': { ...manager, shows: '许诺' },
  'qvapp-aicard/resouce/voiceList': { ...manager, shows: '许诺' },
  'qvapp-aicard/resouce/reportPicture': { query: { reportUrl: '/static/qvapp-aicard/badge.svg' } },
  'qvapp-aicard/visitorOrder/mergeConfirm': { shows: '王先生' },
  'qvapp-aicard/visit-approval/index': [
    { as: 'manager', query: { approvalId: '470001' }, shows: `${applicant.name}的特殊来访审批申请` },
    { as: 'manager', query: { approvalId: '470002' }, shows: '审批已驳回' },
    { query: { approvalId: '470001' }, shows: '您不是该审批的审批人' },
  ],
  'qvapp-aicard/resouce/share-voice': {
    query: { type: 'outside', token: 'gone' },
    as: 'nobody',
    shows: '链接已失效',
  },
} satisfies Tour
