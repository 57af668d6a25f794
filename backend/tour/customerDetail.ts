/*
 * Lists the states of the customer detail page, from a normal customer to one that is missing,
 * belongs to another project or is not the reader's own.
 */
import type { Tour } from '../tour'

/**
 * Customer 10100001 is opened with and without the reception account, so only the account explains
 * the refusal.
 */
export default {
  'qvapp-customer/detail/index': [
    { query: { id: '10100001' }, shows: '林晓' },
    { query: { id: '10100001' }, shows: '人沟通过' },
    // Customers with an open reminder, with a running reception, and shared read-only.
    { query: { id: '10100003' }, shows: '请明确本次面谈的类型' },
    { query: { id: '10100003' }, as: 'manager', shows: '周宁' },
    { query: { id: '10100002' }, shows: '接待中' },
    { query: { id: '10100013' }, shows: '丁一' },
    { query: { id: '10199999' }, shows: '客户不存在或已被删除' },
    { query: { id: '10200001' }, shows: '切换项目' },
    { query: { id: '10100001' }, as: 'reception', shows: '您不是该客户的归属顾问' },
    { shows: '链接里没有客户信息' },
  ],
} satisfies Tour
