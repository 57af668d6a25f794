/*
 * Keeps the customer groups of each person in each project, in memory. `of` builds a list on first
 * use from the system tabs and the sample filters, then hands out that same array, so what callers
 * reorder or remove stays changed. `add` goes through `of`, so a new group lands behind a complete
 * list.
 */
import type { TempGroupCondition } from '../../src/utils/temp-condition'

/** A saved filter of one person in one project; the list shows its customers under one tab. */
export interface Group {
  /** Also its `realId`. */
  id: string
  name: string
  /** Made by the person. */
  own: boolean
  /** Pinned as an entrance. */
  pinned: boolean
  conditions: TempGroupCondition[]
}

/**
 * Code and name are written under both spellings, so a reader of either finds them. `rest` comes
 * last and replaces the empty `values`.
 */
const condition = (code: string, name: string, fieldFormat: number, rest: Partial<TempGroupCondition>) => ({
  fieldCode: code,
  filedCode: code,
  fieldName: name,
  filed: name,
  fieldFormat,
  values: [],
  ...rest,
})

/**
 * Made anew at each call, so that pinning a tab in one list leaves the other lists alone.
 */
const system = (): Group[] =>
  [
    ['1', '全部客户'],
    ['7', '近30天到访'],
    ['2', '待办提醒'],
    ['3', '我的关注'],
    ['5', '我共享的'],
    ['6', '共享给我'],
    ['4', '无效客户'],
  ].map(([id, name]) => ({ id, name, own: false, pinned: false, conditions: [] }))

const samples = (estateId: string): Omit<Group, 'id' | 'own' | 'pinned'>[] => [
  {
    name: 'AI意向待处理',
    conditions: [
      condition('todo', '待办提醒', 2, {
        values: ['customer_intent_pending_confirm'],
        descVal: 'AI意向待确认',
      }),
    ],
  },
  {
    name: '高意向未成交',
    conditions: [
      condition('intent_level', '意向等级', 2, { values: ['A', 'B'], descVal: 'A级|B级' }),
      condition('deal_status', '成交状态', 1, { values: ['0'], descVal: '未成交' }),
      condition('last_event_time', '来访时间', 5, { dynamicsTime: { timeType: 'LAST', variable: 90 } }),
    ],
  },
  estateId.startsWith('12')
    ? {
        name: '关注恢复期',
        conditions: [condition('focus', '关注点', 2, { values: ['恢复期'], descVal: '恢复期' })],
      }
    : {
        name: '学区三房',
        conditions: [condition('focus', '关注点', 2, { values: ['学区', '三房'], descVal: '学区|三房' })],
      },
]

const lists = new Map<string, Group[]>()
/**
 * Shared by all lists, so added ids don't repeat: the first is 100 + 101 = 201, clear of the
 * samples' 100 to 102.
 */
let newest = 100

export const groups = {
  /** In the person's own order. Change the list itself. */
  of(userId: string, estateId: string): Group[] {
    const key = `${userId} ${estateId}`
    if (!lists.has(key)) {
      const own = samples(estateId).map((sample, index) => ({
        ...sample,
        id: String(100 + index),
        own: true,
        pinned: false,
      }))
      const [all, recent, todos, ...rest] = system()
      // The samples stand after the third system tab, which gives the ids 1, 7, 2, then 100 to
      // 102, then 3, 5, 6, 4.
      lists.set(key, [all, recent, todos, ...own, ...rest])
    }
    return lists.get(key)!
  },
  add(userId: string, estateId: string, group: Pick<Group, 'name' | 'conditions'>): Group {
    const added = { ...group, id: String(100 + ++newest), own: true, pinned: false }
    groups.of(userId, estateId).push(added)
    return added
  },
}
