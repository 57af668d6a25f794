/*
 * Lists visits to the analysis pages of a customer: service score, portrait and prediction.
 */
import type { Tour } from '../tour'

/**
 * The score page takes both ids; adding `visitId` narrows the manager's case to one visit, and an
 * empty query must report the missing customer id.
 */
const customer = { customerId: '20100001', vorId: '10100001' }

/**
 * The portrait key `shared` must open an analysis, also for outsiders, while `gone` must read as
 * expired.
 */
export default {
  'qvapp-customer/detail/serviceScore': [
    { query: customer, shows: '倾听共情' },
    { query: { ...customer, visitId: '601000011' }, as: 'manager', shows: '推进邀约' },
    { shows: '缺少客户ID' },
  ],
  'qvapp-customer/portrait/index': [
    { query: { key: 'shared' }, shows: '改善置换' },
    { query: { key: 'shared', type: 'outside' }, shows: '客户范围：全部客户' },
    { query: { key: 'gone' }, shows: '分析已过期' },
  ],
  'qvapp-customer/portrait/cardSort': { query: { groupId: '1', title: '全部客户' }, shows: '购房预算' },
  'qvapp-customer/predict/index': [
    { query: { id: '10100001' }, shows: '重要关注点' },
    { query: { id: '10100001' }, as: 'manager', shows: '林晓' },
    { query: { id: '10199999' }, shows: '客户不存在或已被删除' },
  ],
  'qvapp-customer/predict/bindPhone': {
    query: { id: '10100001', prefix: '138', suffix: '6620' },
    shows: '请先补全客户手机号',
  },
} satisfies Tour
