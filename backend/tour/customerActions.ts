/*
 * Lists visits that open a customer through a shared link, and visits to the page that sets up
 * such sharing.
 */
import type { Tour } from '../tour'

/** A colleague's customers: one link holds, the other has ended. */
const open = { id: '10100017', collaborateId: '370100017', linkToken: '370100017-1' }
/**
 * Must stay a link that no longer holds: the redirect then offers to send a request instead of
 * showing the customer.
 */
const ended = { id: '10100018', collaborateId: '370100018', linkToken: '370100018-1' }

/**
 * `linkToken` follows the spread of `open`, so it replaces the valid token and leaves the rest of
 * the link unchanged.
 */
export default {
  'qvapp-customer/detail/redirect': [
    { query: open, shows: '温故' },
    { query: ended, shows: '发送请求' },
    { query: { ...open, linkToken: 'closed' }, as: 'reception', shows: '发送请求' },
    { shows: '链接里没有客户信息' },
  ],
  'qvapp-customer/detail/visitor': [{ query: ended, shows: '韩知远' }, { shows: '没有权限访问' }],
  'qvapp-customer/collaborator/share-setting': [
    { query: { sourceId: '40100001', vorId: '10100001' }, shows: '链接分享开关' },
    { query: { sourceId: '10199999', vorId: '10199999' }, shows: '返回' },
  ],
} satisfies Tour
