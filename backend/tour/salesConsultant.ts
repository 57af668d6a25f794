/*
 * Pairs the sales pages for customers and clues with queries, accounts and expected texts. Two
 * fixed records, `linXiao` and `clue`, are reused so that related pages open the same data.
 * Entries name an account only where the case needs a particular one.
 */
import { moduleAccounts, type Tour } from '../tour'

/**
 * Goes to the customer editor, the union customer page and the sale allocation page. The union
 * page also sends its oppId again as masterOppId, so both stay equal if the record changes.
 */
const linXiao = { oppId: '40100001', cusId: '50100001' }
/**
 * The detail page and both clue editors open this one clue.
 */
const clue = { clueId: '4601000004' }

/**
 * The clienteleEdit page has three cases: type 'add' needs no ids, the ids of `linXiao` open an
 * existing customer, and 40100017 belongs to someone else and expects the refusal. The union
 * customer page gets groupId as the string 'null', not as a null value. The manager's overdue list
 * is checked with and without a named account and expects the same text.
 */
export default {
  'qvapp-vrz/qvappPage/pages/home/index': { shows: '一文看懂云栖雅苑的五大亮点' },
  'qvapp-vrz/qvappPage/pages/customer/index': [
    { shows: '位客户' },
    { query: { openSearch: 1 }, shows: '请输入关键字查询' },
  ],
  'qvapp-vrz/qvappPage/pages/customer/overdueList': [
    { query: { overdueType: 'overdue' }, shows: '天后回收' },
    { query: { overdueType: 'futureOverdue' }, as: moduleAccounts.consultant, shows: '位客户' },
    { query: { overdueType: 'follow' }, as: moduleAccounts.consultant, shows: '位客户' },
  ],
  'qvapp-vrz/qvappPage/pages/clienteleEdit/index': [
    { query: { type: 'add' }, shows: '意向户型' },
    { query: linXiao, shows: '购房预算' },
    { query: { oppId: '40100017', cusId: '50100017' }, shows: '当前客户不属于你，不能查看详情' },
  ],
  'qvapp-vrz/qvappPage/pages/customer/unionCustomer/index': {
    query: { ...linXiao, masterOppId: linXiao.oppId, groupId: 'null' },
    shows: '沈佳禾',
  },
  'qvapp-vrz/qvappPage/pages/customer/cluesDetail/index': { query: clue, shows: '分派给置业顾问许诺' },
  'qvapp-vrz/qvappPage/pages/customer/editorClues/index': { query: clue, shows: '186 3133 5434' },
  'qvapp-vrz/qvappPage/pages/customer/components/filterPage/index': {
    query: { filterType: 'XSJL-overdue' },
    shows: '公客池抢客',
  },
  'qvapp-vrz/qvappPage/pages/clues/index': { shows: '查看了《' },
  'qvapp-vrz/qvappPage/pages/clues/editorClues/index': { query: clue, shows: '意向户型' },
  'qvapp-vrz/qvappPage/pages/pankeDetail/index-unocss': { query: { oppId: '40100009' }, shows: '购房预算' },
  'qvapp-vrz/qvappPage/pages/searchByAll/index-unocss': { shows: '查询客户在本项目的归属' },
  'qvapp-vrz/qvappPage/pages/searchUser/index': { query: { keyword: '林晓' }, shows: '跟进时间' },
  'qvapp-vrz/qvappPage/managerpages/overdueList/index': [
    { query: { overdueType: 'overdue' }, as: moduleAccounts.manager, shows: '天后回收' },
    { query: { overdueType: 'overdue' }, shows: '天后回收' },
  ],
  'qvapp-vrz/qvappPage/managerpages/searchStateUser/index': {
    query: { keyword: '138' },
    as: moduleAccounts.manager,
    shows: '跟进中',
  },
  'qvapp-vrz/qvappPage/managerpages/saleAllocation/index': { query: linXiao, as: 'manager', shows: '方小满' },
} satisfies Tour
