/*
 * Pairs the allocation page with three manager cases: one customer, a customer allocated together
 * with a whole group, and a batch without customer ids.
 */
import type { Tour } from '../tour'

export default {
  'qvapp-vrz/qvappPage/managerpages/allocation/index': [
    { as: 'manager', query: { oppId: '40100001', cusId: '50100001' }, shows: '林晓' },
    { as: 'manager', query: { oppId: '40100200', cusId: '50100200' }, shows: '整组客户都会被统一分配' },
    { as: 'manager', query: { isBatch: 1 }, shows: '方小满' },
  ],
} satisfies Tour
