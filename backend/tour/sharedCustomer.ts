/*
 * Pairs the shared customer page with one case per state of its link: valid, expired, for members
 * only, unknown and missing.
 */
import type { Tour } from '../tour'

/**
 * Opened both as 'nobody' and with the customer id, and each case expects a different text.
 */
const token = '370100007-1'

export default {
  'qvapp-customer/share-detail/index': [
    { query: { token }, as: 'nobody', shows: '触发' },
    { query: { token, id: '10100007' }, shows: '最近一次沟通' },
    { query: { token: '370100018-1' }, as: 'nobody', shows: '链接已过期' },
    { query: { token: '370100017-1' }, as: 'nobody', shows: '仅项目成员可查看' },
    { query: { token: 'made-up' }, as: 'nobody', shows: '链接无效' },
    { as: 'nobody', shows: '参数不正确' },
  ],
  'qvapp-customer/browseCustomerList/index': { query: { vorId: '10100007' }, shows: '微信访客 9c21' },
} satisfies Tour
