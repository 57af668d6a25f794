/*
 * Lists visits to the customer list, its groups and the reminders of one customer, with unknown
 * ids beside the valid ones.
 */
import type { Tour } from '../tour'
import { world } from '../world'

/**
 * Skips two customers and takes the third. The reminder page expects exactly three reminders for
 * this one, so the order matters.
 */
const [, , zhou] = world.customers.ofEstate('1101')

export default {
  'qvapp-customer/customer/index': [
    { shows: '近30天到访' },
    { query: { groupId: 2 }, shows: '确认意向等级' },
    { query: { ownerConsultantId: 9013 }, as: 'manager', shows: '清除筛选' },
    { query: { groupId: 1 }, as: 'reception', shows: '快速玩转APP' },
  ],
  'qvapp-customer/customer/cusGroup': [
    { query: { bizId: 101, name: '高意向未成交' }, shows: '林晓' },
    { query: { bizId: 'gone' }, shows: '暂无数据' },
  ],
  'qvapp-customer/customer/group-manage': { shows: '学区三房' },
  'qvapp-customer/noticeList/index': [
    { query: { id: zhou.vorId }, shows: '全部提醒(3)' },
    { query: { id: 'gone' }, shows: '返回' },
  ],
} satisfies Tour
