/*
 * Lists visits to the sub-pages of one customer's profile: communication, objections, export and
 * reception staff.
 */
import type { Tour } from '../tour'
import { world } from '../world'

const [lin] = world.customers.ofEstate('1101')
/**
 * First visit of that customer, so this line has to follow the one that picks `lin`. Without a
 * visit, `visit.id` below would throw on import.
 */
const [visit] = world.visits.ofCustomer(lin.vorId)
/**
 * Shared by the communication and export pages, which must both answer the id 1 with it.
 */
const gone = '客户不存在或已被删除'

export default {
  'qvapp-customer/detail/communication-sale': [
    { query: { vorId: lin.vorId }, shows: '主责人' },
    { query: { vorId: lin.vorId, bizType: 'panke' }, shows: '复盘' },
    { query: { vorId: '1' }, shows: gone },
  ],
  'qvapp-customer/detail/customerPainPoint': [
    { query: { customerId: lin.aivoiceId, vorId: lin.vorId }, shows: '现住的房子还没有卖掉' },
    { query: { customerId: lin.aivoiceId, vorId: lin.vorId, tab: 'focus' }, shows: '主卧要朝南' },
    { shows: '暂无客户抗性点' },
  ],
  'qvapp-customer/detail/export': [
    { query: { vorId: lin.vorId }, shows: '来自AI 提取和销售顾问填写' },
    { query: { vorId: '1' }, shows: gone },
  ],
  'qvapp-customer/detail/reception-sale': [
    { query: { trackId: visit.id }, shows: '暂无辅销' },
    { shows: '暂无主销' },
    { query: { trackId: 'gone' }, shows: '返回' },
  ],
} satisfies Tour
