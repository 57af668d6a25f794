/*
 * Pairs the badge reception and visit order pages with accounts, queries and expected texts. The
 * receive page is listed in three states: waiting for a visit to match, opened for a given
 * customer, and without a bound badge.
 */
import type { Tour } from '../tour'

/**
 * The select-customer cases come as a pair: a keyword that matches expects a phone number, and one
 * that matches nobody expects the text of the empty list.
 */
export default {
  'qvapp-aicard/receive/index': [
    { shows: '正在等待来访单匹配' },
    { query: { cusId: '20100001' }, shows: '陈屿' },
    { as: 'manager', shows: '未绑定工牌' },
  ],
  'qvapp-aicard/control/index': [
    { as: 'manager', shows: '方小满' },
    { as: 'manager', query: { action: 'endReception', id: '9013' }, shows: '【方小满 ' },
  ],
  'qvapp-aicard/control/record': { as: 'manager', shows: '许诺' },
  'qvapp-aicard/visitorOrder/next': [
    { query: { goBack: -1, pickerWay: 0 }, shows: '改善置换' },
    { query: { id: '9013', timeDisabled: true, goBack: -1 }, as: 'manager', shows: '方小满' },
  ],
  'qvapp-aicard/visitorOrder/choose': { query: { virtuallyId: '8900000001', userId: '9001' }, shows: '陈屿' },
  'qvapp-aicard/visitorOrder/select-customer': [
    { query: { keyword: '林晓' }, shows: '138 1234 6620' },
    { query: { keyword: '查无此人' }, shows: '暂无客户' },
  ],
  'qvapp-aicard/visitorOrder/wating': { query: { visitId: '601000011' }, shows: '即将进入客户详情页' },
} satisfies Tour
