/*
 * Lists visits to the data board and its analysis methods, with one method id that exists and one
 * that does not.
 */
import type { Tour } from '../tour'

const as = 'manager'

/**
 * `isAdd: 0` goes with an `id`: 5501 opens a method, while 1 must give the "does not exist or was
 * deleted" text.
 */
export default {
  'qvapp-quantum/index': [
    { as, shows: '最近一条数据同步于' },
    { as: '13800000013', shows: '案场五步复盘法' },
  ],
  'qvapp-quantum/dataMethod/moreMethods': { as, shows: '使用中' },
  'qvapp-quantum/dataMethod/methodDetail': { as, shows: '十二年案场管理经验' },
  'qvapp-quantum/dataMethod/myMethod': [
    { as, query: { isAdd: 0, id: '5501' }, shows: '到访客户' },
    { as, query: { isAdd: 1 }, shows: '输入自定义分类名称' },
    { as, query: { isAdd: 0, id: '1' }, shows: '方法不存在或已删除' },
  ],
} satisfies Tour
