/*
 * Pairs the manager's customer pages, and the detail pages shared with consultants, with accounts
 * and expected texts. Two signed customers are picked from the sample world on load: `own` belongs
 * to consultant 9032 and `foreign` to somebody else. The detail cases combine them with the
 * accounts to cover both access and refusal.
 */
import { moduleAccounts, type Tour } from '../tour'
import { customers } from '../world/customers'

const { manager, teamLeader, consultant } = moduleAccounts
const managerPages = 'qvapp-vrz/qvappPage/managerpages'
const detail = 'qvapp-vrz/qvappPage/pages/customer/customerCluesDetail'

// Signed customers stay with their consultant whatever the tests do.
const signed = customers.ofEstate('1102').filter(one => one.dealStatus === 3 && one.valid)
/**
 * 9032 has to be the user behind the consultant account, since `own` must open for it. The `!`
 * only quiets the compiler: without a match idsOf would throw on load.
 */
const own = signed.find(one => one.consultantId === '9032')!
/**
 * The first test matters, because a customer without any consultant would also differ from 9032
 * and be picked.
 */
const foreign = signed.find(one => one.consultantId && one.consultantId !== '9032')!
/**
 * Keeps the rest of the customer record out of the query.
 */
const idsOf = ({ oppId, cusId }: typeof own) => ({ oppId, cusId })
/**
 * Builds a managerList case: list('2', '移入公客池') becomes the manager account, query { type: '2' }
 * and that text.
 */
const list = (type: string, shows: string) => ({ as: manager, query: { type }, shows })

/**
 * The two detail pages word the refusal differently for the same consultant and the same foreign
 * customer, so their texts can't be shared.
 */
export default {
  [`${managerPages}/home/index`]: { as: manager, shows: '江湾壹号' },
  [`${managerPages}/customer/index`]: { as: manager, shows: '待分配客户' },
  [`${managerPages}/managerList/index`]: [
    list('1', '顾问：'),
    list('', '完善度'),
    list('0', '完善度'),
    list('2', '移入公客池'),
    list('3', '完善度'),
    list('4', '回收'),
    list('5', '顾问：'),
    list('6', '最近访问时间：'),
    list('7', '顾问：'),
  ],
  [`${managerPages}/managerList/teamList`]: { as: teamLeader, shows: '顾问：' },
  [`${managerPages}/managerList/components/filterPage/index`]: [
    { as: manager, shows: '分配状态' },
    { as: manager, query: { filterType: 0 }, shows: '逾期回收' },
  ],
  [`${managerPages}/clienteleEdit/index`]: [
    { as: manager, query: { type: 'add' }, shows: '基础信息' },
    { as: teamLeader, query: idsOf(own), shows: '基础信息' },
  ],
  [`${detail}/newindex`]: [
    { as: consultant, query: idsOf(own), shows: own.name },
    { as: manager, query: idsOf(foreign), shows: foreign.name },
    { as: consultant, query: idsOf(foreign), shows: '当前客户不属于你，不能查看详情' },
  ],
  [`${detail}/index`]: [
    { as: consultant, query: { ...idsOf(own), index: 3 }, shows: '签约金额：' },
    { as: manager, query: { ...idsOf(foreign), index: 1 }, shows: foreign.name },
    { as: consultant, query: idsOf(foreign), shows: '客户已不属于您，无法查看详情' },
  ],
} satisfies Tour
