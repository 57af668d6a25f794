/** The kinds of list that managers open, with their requests and starting queries. */
import type { CustomerAction } from '@/qvapp-vrz/components/customerActions/actions'
import { type RefreshRules, managerRules } from '@/qvapp-vrz/components/customerActions/refreshRules'
import type { CardType } from '@/qvapp-vrz/composables/useCustomerCard'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import {
  fetchClueClientPage,
  fetchManageCustomers,
  fetchManagePublicCustomers,
  fetchManageRubbishCustomers,
  fetchTeamList,
  fetchTeamPublicCustomers,
} from '@/qvapp-vrz/util/api/manageList'

export interface ListType {
  title: string
  request: typeof fetchManageCustomers
  /** The query before any filter is chosen. */
  query: Record<string, unknown>
  /** The key of its filter bar in `managerConditionTables`. */
  bar: string
  cardType: CardType
  batchActions: CustomerAction[]
  /** How the list follows a change to one of its customers. */
  refresh: RefreshRules
  /** Names the list in the request for all its ids. */
  handleType?: number
  isClue?: boolean
}

const emptyLists = (...keys: string[]) => Object.fromEntries(keys.map(key => [key, []]))
const common = emptyLists('saleIds', 'channelIds', 'knowWays', 'cusStatus', 'intentLevel', 'filtCusFields')
const manager = { ...common, ...emptyLists('assignWay', 'backReason', 'rubbishReason') }

/** Most changes take the customer out of a list that shows one stage. */
const stageRules: RefreshRules = {
  ...managerRules,
  allocation: 'refill',
  stage: 'refill',
  exemption: 'refill',
  'detail:allocation': 'refill',
  'detail:yrljx': 'refill',
  'detail:szyq': 'refill',
  'detail:qxyq': 'refill',
}
const overdueRules: RefreshRules = {
  ...stageRules,
  allocation: 'card',
  'detail:allocation': 'card',
  'detail:guest': 'refill',
}
const teamRules: RefreshRules = {
  ...managerRules,
  userEdit: 'rebuild',
  stage: 'refill',
  'detail:yrljx': 'refill',
}

const clues = (bar: string, title: string, clueStage: number, refresh: RefreshRules): ListType => ({
  title,
  request: fetchClueClientPage,
  query: { clueStage, sortType: 1, ...emptyLists('saleIds', 'channelIds', 'knowWays') },
  bar,
  cardType: '4',
  batchActions: ['distribution'],
  refresh: { ...stageRules, cluesEdit: 'card', ...refresh },
  isClue: true,
})

export const managerListTypes: Record<string, ListType | undefined> = {
  '': {
    title: '全部客户',
    request: fetchManageCustomers,
    query: { ...manager, cusStage: [0, 1, 2, 3], sort: 1 },
    bar: '',
    cardType: '',
    batchActions: ['distribution', 'yrljx'],
    refresh: {
      ...managerRules,
      allocation: 'card',
      stage: 'card',
      exemption: 'card',
      'detail:allocation': 'card',
      'detail:guest': 'card',
      'detail:yrljx': 'card',
      'detail:szyq': 'card',
      'detail:qxyq': 'card',
    },
  },
  0: {
    title: '公客池',
    request: fetchManagePublicCustomers,
    query: { ...manager, cusStage: [0], sort: 7 },
    bar: '0',
    cardType: '0',
    batchActions: ['distribution', 'yrljx'],
    refresh: stageRules,
    handleType: 6,
  },
  1: {
    title: '跟进中客户',
    request: fetchManageCustomers,
    query: { ...manager, cusStage: [1], sort: 4 },
    bar: '1',
    cardType: '1',
    batchActions: ['distribution', 'movePublic', 'yrljx', 'setOverdue'],
    refresh: {
      ...stageRules,
      allocation: 'card',
      exemption: 'card',
      'detail:allocation': 'card',
      'detail:guest': 'refill',
      'detail:szyq': 'card',
      'detail:qxyq': 'card',
    },
    handleType: 5,
  },
  2: {
    title: '垃圾箱客户',
    request: fetchManageRubbishCustomers,
    query: { ...manager, cusStage: [2], sort: 8 },
    bar: '2',
    cardType: '2',
    batchActions: ['hfkh'],
    refresh: { ...stageRules, allocation: 'card', 'detail:guest': 'refill' },
    handleType: 7,
  },
  3: {
    title: '待分配客户',
    request: fetchManageCustomers,
    query: { ...manager, cusStage: [3], sort: 1 },
    bar: '3',
    cardType: '3',
    batchActions: ['distribution', 'yrljx'],
    refresh: stageRules,
    handleType: 4,
  },
  4: {
    title: '已逾期客户',
    request: customerCenterApi.manageExpiredCus,
    query: { ...manager, sort: 1 },
    bar: '4',
    cardType: 'overdue',
    batchActions: ['distribution', 'movePublic', 'yrljx', 'setOverdue'],
    refresh: overdueRules,
    handleType: 2,
  },
  5: {
    title: '免逾期客户',
    request: customerCenterApi.overdueExemption,
    query: { ...manager, sort: 1 },
    bar: '5',
    cardType: 'noOverdue',
    batchActions: ['distribution', 'movePublic', 'yrljx', 'cancelOverdue'],
    refresh: overdueRules,
    handleType: 3,
  },
  6: clues('6', '待分配线索', 0, {}),
  7: clues('7', '跟进中线索', 1, { allocation: 'card' }),
}

export const teamListTypes: ListType[] = [
  {
    title: '团队客户',
    request: fetchTeamList,
    query: { ...common, sort: 4, exemptionLate: null, jointMaster: 0, assignWay: [] },
    bar: '1',
    cardType: '',
    batchActions: ['distribution', 'movePublic', 'yrljx'],
    refresh: { ...teamRules, allocation: 'card', 'detail:allocation': 'card', 'detail:guest': 'refill' },
    handleType: 0,
  },
  {
    title: '公客池',
    request: fetchTeamPublicCustomers,
    query: { ...common, sort: 7, jointMaster: 0, backCountType: '', backReason: [] },
    bar: '0',
    cardType: '0',
    batchActions: ['distribution', 'yrljx'],
    refresh: { ...teamRules, allocation: 'refill', 'detail:allocation': 'refill' },
    handleType: 1,
  },
]
