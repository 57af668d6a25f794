/*
 * Lists visits to the housing pages of the sales module: the building overview, the units, and the
 * deal from choosing a customer to the submitted application. Manager and consultant open the same
 * building, since both must see its units.
 */
import { moduleAccounts, type Tour } from '../tour'

const { manager, consultant, teamLeader } = moduleAccounts
const sales = 'qvapp-vrz/qvappPage/pages/salesControl'
/**
 * Complete query for one building. Both unit visits that use it expect unit 5001, so the ids and
 * the unit belong together.
 */
const tower = { kind: 'KIND_RESIDENCE', buildId: '5602000001', estateStage: '一期', buildPartition: '北区' }
/** The forms get their deal from the page that opens them; tests/houseDeals.test.ts fills them. */
const withoutDeal = { as: consultant, shows: '未获取到交易信息' }

/**
 * Four form pages share the same visit object. Applications are opened by `applyId`, and 1 must be
 * reported as not existing. On the success page `delayHour: 24` has to come back in the text as
 * "within 24 hours".
 */
export default {
  'qvapp-vrz/qvappPage/managerpages/salesControl/index': { as: manager, shows: '江景塔楼' },
  'qvapp-vrz/qvappPage/pages/houseSource/index': { as: teamLeader, shows: '江景塔楼' },
  [`${sales}/consultant`]: { as: consultant, shows: '江景塔楼' },
  [`${sales}/viewManager`]: [
    { as: manager, query: tower, shows: '5001' },
    { as: consultant, query: tower, shows: '5001' },
    { as: manager, query: { kind: 'KIND_CARPORT', saleType: 'FOR_SALE' }, shows: '13.25㎡' },
    { as: consultant, query: { kind: 'KIND_OFFICE', saleType: 'SOLD' }, shows: '暂无房源' },
  ],
  [`${sales}/chooseCustomer/index`]: withoutDeal,
  [`${sales}/transaction/newTransaction`]: withoutDeal,
  [`${sales}/transaction/preSubscription`]: withoutDeal,
  [`${sales}/transaction/index-unocss`]: withoutDeal,
  [`${sales}/transaction/detail-unocss`]: [
    { as: manager, query: { applyId: '4902000003' }, shows: '50,000元' },
    { as: manager, query: { applyId: '1' }, shows: '申请不存在' },
  ],
  [`${sales}/transaction/pre-unocss`]: { as: manager, query: { applyId: '4902000002' }, shows: '100,000元' },
  [`${sales}/transaction/success-unocss`]: {
    as: consultant,
    query: { delayHour: 24, transactionType: 'signing' },
    shows: '签约申请已提交，请在24小时内',
  },
} satisfies Tour
