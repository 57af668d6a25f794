/** What the tenants have configured for the sales module. */
export interface TreeNode {
  id: string
  name: string
  children: TreeNode[]
}

const node = (id: number, name: string, ...children: TreeNode[]): TreeNode => ({
  id: String(id),
  name,
  children,
})

export const channelIds = { walkIn: '6101', staff: '6102', broker: '6103', owner: '6104', online: '6105' }

export const channels = [
  node(6001, '自然来访', node(6101, '案场自访')),
  node(6002, '渠道推荐', node(6102, '自渠拓客'), node(6103, '中介分销'), node(6104, '老带新')),
  node(6003, '线上获客', node(6105, '线上售楼处')),
]

export const knowWays = [
  node(6201, '线下', node(6211, '路过'), node(6212, '户外广告'), node(6213, '商场巡展'), node(6214, '其他')),
  node(
    6202,
    '线上',
    node(6221, '短视频', node(6231, '直播间'), node(6232, '达人探盘')),
    node(
      6222,
      '房产网站',
      node(6233, '楼盘页'),
      node(6234, '广告位', node(6241, '开屏'), node(6242, '信息流')),
    ),
    node(6223, '公众号'),
    node(6224, '其他'),
  ),
  node(6203, '介绍', node(6251, '朋友介绍'), node(6252, '老业主推荐'), node(6253, '渠道带看')),
]

export const leavesOf = (nodes: TreeNode[]): TreeNode[] =>
  nodes.flatMap(one => (one.children.length ? leavesOf(one.children) : [one]))

/** Those that the random customers and clues draw from. */
export const usualKnowWays = leavesOf(knowWays).filter(({ name }) => name !== '其他')

/** The nodes from the top down to the one with this id; empty when there is none. */
export function pathOf(nodes: TreeNode[], id: string): TreeNode[] {
  for (const one of nodes) {
    if (one.id === id) return [one]
    const below = pathOf(one.children, id)
    if (below.length) return [one, ...below]
  }
  return []
}

export const pathText = (nodes: TreeNode[], id: string) =>
  pathOf(nodes, id)
    .map(one => one.name)
    .join('-')

export const tagGroups = [
  ['客户特征', '决策人到场 夫妻同来 带父母看房 二孩家庭 新杭州人'],
  ['关注重点', '看重学区 看重地铁 看重户型 看重物业 需要车位'],
  ['购房进度', '已有房票 首付到位 等待卖房 对比竞品中'],
].map(([tagName, names], group) => ({
  tagId: `63${group + 1}0`,
  tagName,
  childrenTags: names.split(' ').map((name, at) => ({ tagId: `63${group + 1}${at + 1}`, tagName: name })),
}))

/** Where somebody first heard of the project: one option out of groups. */
const source = (fieldId: string, fieldValue: string) => ({ fieldId, fieldName: fieldValue, fieldValue })
export const sourceGroups = [
  { name: '线上', children: [source('69011', '短视频'), source('69012', '其他')] },
  { name: '线下', children: [source('69021', '户外广告'), source('69022', '其他')] },
]
export const sourceOption = (id: unknown) =>
  sourceGroups.flatMap(group => group.children).find(({ fieldId }) => fieldId === String(id))

/** A level's `fieldKey` is the position of the customer's letter in "ABCDE". */
export const intentLevels = [...'ABCDE'].map((letter, fieldKey) => ({
  id: `640${fieldKey}`,
  fieldKey,
  fieldValue: `${letter}级`,
}))

export const certificateTypes = [
  '身份证',
  '中国护照',
  '军官证',
  '香港身份证',
  '澳门身份证',
  '台湾身份证',
  '其他',
].map((fieldValue, at) => ({ fieldKey: at + 1, fieldValue }))

/** `percent` is taken off first, then `amount`; chosen discounts apply one after the other. */
export const discounts = [
  { id: '6501', name: '按时签约 99 折', desc: '认购后 7 日内签约', percent: 1, amount: 0 },
  { id: '6502', name: '一次性付款 98 折', desc: '签约当日付清全款', percent: 2, amount: 0 },
  { id: '6503', name: '老带新减 2 万', desc: '由老业主推荐成交', percent: 0, amount: 20_000 },
]

/** `days` count from the deal; a row has either a fixed `amount` or a `ratio` in percent. */
const instalment = (
  name: string,
  days: number,
  share: { amount: number } | { ratio: number },
  loan = false,
) => ({
  name,
  days,
  loan,
  amount: 0,
  ratio: 0,
  ...share,
})
const deposit = instalment('定金', 0, { amount: 50_000 })

/** Those of the sample deals. */
export const usualPlans = [
  {
    id: '6601',
    name: '商业贷款',
    rows: [deposit, instalment('首付款', 7, { ratio: 30 }), instalment('按揭款', 45, { ratio: 70 }, true)],
  },
  { id: '6602', name: '一次性付款', rows: [deposit, instalment('房款', 7, { ratio: 100 })] },
  {
    id: '6603',
    name: '分期付款',
    rows: [deposit, instalment('首期款', 7, { ratio: 50 }), instalment('尾款', 90, { ratio: 50 })],
  },
]

export const paymentPlans = [
  ...usualPlans,
  ...[4, 5].map(count => ({
    id: `660${count}`,
    name: `等额${count}期`,
    rows: Array.from({ length: count }, (_, at) =>
      instalment(`第${at + 1}期`, 7 + at * 60, { ratio: 100 / count }),
    ),
  })),
]

/** The company register that the enterprise search asks. */
export const enterprises = [
  { name: '杭州青禾网络科技有限公司', creditCode: '91330106MA2H1QK73X' },
  { name: '杭州澄川建筑设计有限公司', creditCode: '91330108MA27W5LD4R' },
  { name: '浙江远汀供应链管理有限公司', creditCode: '91330000MA28T9FB2C' },
  { name: '宁波拾光文化传媒有限公司', creditCode: '91330212MA2J6NE81K' },
]
