/*
 * Lists visits to the data cards and the visitor flow pages, nearly all as manager. The reception
 * account appears once, to be refused the visit list.
 */
import type { Tour } from '../tour'

const as = 'manager'
/**
 * Nested under `params` in the query of the whyNotBuyList page. The span from 2022 to the end of
 * 2099 keeps the result from depending on the day of the run.
 */
const params = {
  orgNodes: [{ id: '1101' }],
  startTime: '2022-01-01 00:00:00',
  endTime: '2099-12-31 23:59:59',
  className: '首付压力',
}

/**
 * The video page and the manager's visit list give no `shows`, so these two visits name no text to
 * look for.
 */
export default {
  'qvapp-vuredir/index': { as, shows: '录音覆盖率' },
  'qvapp-vuredir/cardIndex/sortCard': { as, shows: '客户为什么不买' },
  'qvapp-vuredir/cardDetail/base': { as, shows: '杭州公司' },
  'qvapp-vuredir/cardDetail/realTime': { as, shows: '云栖雅苑' },
  'qvapp-vuredir/cardDetail/transferProcess': { as, shows: '云栖雅苑' },
  'qvapp-vuredir/cardDetail/cusSource': { as, shows: '数据更新于' },
  'qvapp-vuredir/cardDetail/whyNotBuy': { as, shows: '云栖雅苑' },
  'qvapp-vuredir/cardDetail/whyNotBuyList': { as, query: { params }, shows: '首付' },
  'qvapp-vuredir/cardDetail/budgetRange': { as, shows: '万元' },
  'qvapp-vuredir/cardDetail/riskWraning': { as, shows: '云栖雅苑' },
  'qvapp-flow/flow/index': { as, shows: '沙盘区' },
  'qvapp-flow/flow/video': { as, query: { deviceId: '7202', fieldId: '7101', title: '云栖雅苑(售楼处)' } },
  'qvapp-flow/visit-list/index': [
    { as, query: { projectId: '1101' } },
    { as: 'reception', query: { projectId: '1101' }, shows: '角色信息异常' },
  ],
} satisfies Tour
