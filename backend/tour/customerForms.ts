/*
 * Lists visits to the pages that create, edit, filter and group customers. Ids come from the
 * sample world when the module loads.
 */
import type { Tour } from '../tour'
import { world } from '../world'

/**
 * First customer of the estate; the visits below rely on this order.
 */
const [lin] = world.customers.ofEstate('1101')
/**
 * Takes the first group marked as own. The `!` only quiets the compiler, so without such a group
 * `group.id` below would throw on import.
 */
const group = world.groups.of('9001', '1101').find(({ own }) => own)!
/**
 * Expected on three pages when they are given the id 1.
 */
const gone = '客户不存在或已被删除'

export default {
  'qvapp-customer/avatar/index': { query: { customerId: lin.vorId }, shows: '从相册上传' },
  'qvapp-customer/clue/filter': { shows: '最近跟进时间' },
  'qvapp-customer/clue/index': { shows: '拨打电话' },
  'qvapp-customer/customer/create': [
    { shows: '归属销售' },
    { query: { key: '138****6620' }, shows: '前三后四' },
    { as: 'manager', shows: '请选择' },
  ],
  'qvapp-customer/customer/edit': [
    { query: { vorId: lin.vorId }, shows: '完善客户画像信息' },
    { query: { vorId: '1' }, shows: gone },
  ],
  'qvapp-customer/detail/historyList': [
    { query: { vorId: lin.vorId }, shows: '手动编辑' },
    { query: { vorId: '1' }, shows: gone },
  ],
  'qvapp-customer/edit/index': [{ shows: '新建分组' }, { query: { id: group.id }, shows: '编辑分组' }],
  'qvapp-customer/edit/tempGroup': [
    { query: { source: 'customer' }, shows: '最近筛选' },
    { query: { source: 'quantum' }, as: 'manager', shows: '最近筛选' },
  ],
  'qvapp-customer/intent/index': [
    { query: { id: lin.vorId }, shows: '判定记录' },
    { query: { id: '1' }, shows: gone },
  ],
} satisfies Tour
