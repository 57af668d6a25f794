/*
 * Pairs the customer review and guided reception pages with queries taken from the sample world
 * instead of fixed ids. One customer, one review of that customer and one library entry are looked
 * up while the module loads, and the queries below are built from them. The world therefore has to
 * be filled before this module runs, and the lookups must find something.
 */
import type { Tour } from '../tour'
import { world } from '../world'

/**
 * Takes the first customer of the estate, so the order of the sample customers decides whom these
 * cases use.
 */
const [lin] = world.customers.ofEstate('1101')
/**
 * Takes the first review. With no review for this customer the nested destructuring would throw on
 * load and none of the cases would exist.
 */
const [{ eventRecordId, visitId }] = world.reviews.ofCustomer(lin)
/**
 * The customer has a separate id for each system. Here customerId is the pankeId, while `guided`
 * sends the aivoiceId under that same name, so the two queries are not interchangeable.
 */
const byCustomer = { customerId: lin.pankeId, vorId: lin.vorId, eventRecordId }
const guided = { id: lin.vorId, customerId: lin.aivoiceId, visitId, type: 4 }
/**
 * Shared by the web page list, the customer list and the wiki details; each of them adds the value
 * of the tag.
 */
const field = { sopId: '38001', fieldId: '306', tagName: '关注点', visitId }
const gone = '盘客记录不存在或已删除'
/**
 * Asking for more than ten characters ensures that slice(0, 8) in the wikiDetails case yields
 * eight full characters to look for. If no entry qualifies, `knowledge` is undefined and reading
 * its content throws on load.
 */
const [knowledge] = world.library
  .ofEstate('1101')
  .filter(({ state, content }) => state === 'NORMAL' && content.length > 10)

export default {
  'qvapp-beta/customerTrim/index': [{ shows: '完善度' }, { as: 'manager', shows: '提醒' }],
  'qvapp-beta/customerTrim/filter': { shows: '盘客表状态' },
  'qvapp-beta/customerTrimDetails/index': [
    { query: { eventRecordId }, shows: '到访触发' },
    { shows: '参数不正确' },
  ],
  'qvapp-beta/third/customerTrimDetails/index': [
    { query: byCustomer, shows: '到访触发' },
    { query: { vorId: lin.vorId, customerId: lin.aivoiceId }, shows: '到访触发' },
  ],
  'qvapp-beta/collect-cus-info/index': [
    { query: { eventRecordId }, shows: '置业目的' },
    { query: { eventRecordId: '1' }, shows: gone },
  ],
  'qvapp-beta/third/collect-cus-info/index': { query: byCustomer, shows: '置业目的' },
  'qvapp-beta/panke/pankeDetail/detail': { query: { eventRecordId }, shows: '置业目的' },
  'qvapp-beta/third/panke/pankeDetail/detail': [
    { query: byCustomer, shows: '置业目的' },
    { query: { customerId: '1' }, shows: '客户不存在或已被删除' },
  ],
  'qvapp-beta/panke/index': { query: { messageId: eventRecordId, type: 1 }, shows: '到访时间' },
  'qvapp-beta/transit/index': { query: { type: 'other' }, shows: '跳转失败' },
  'qvapp-beta/NetList/index': { query: { ...field, tabValue: '学区' }, shows: '已阅读 3 个网页' },
  'qvapp-beta/guest-reception-sop/index': [
    { query: guided, shows: '接待回溯' },
    { query: { ...guided, stage: 2, sopId: '38001' }, shows: '置业目的' },
  ],
  'qvapp-beta/guest-reception-sop/splash': { query: guided, shows: '接待回溯' },
  'qvapp-beta/guest-reception-sop/record': {
    query: { id: '38003', vorId: '10100006', type: 4 },
    shows: '三天内回访',
  },
  'qvapp-beta/guest-reception-sop/sop-audio': { query: { id: '38000' }, as: 'manager', shows: '00:00:0' },
  'qvapp-beta/guest-reception-sop/customerList': {
    query: { ...field, customerId: lin.aivoiceId, valueStructsVal: ['学区'] },
    shows: '关注点相同的客户一共',
  },
  'qvapp-beta/guest-reception-sop/wikiDetails': {
    query: { ...field, tagValue: knowledge.content, title: knowledge.name },
    shows: knowledge.content.slice(0, 8),
  },
} satisfies Tour
