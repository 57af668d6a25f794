/** What a user can do with a customer or clue, by code. Most codes abbreviate the pinyin of their label. */
export const customerActions = {
  // Buttons on a card
  assign: { label: '分配', icon: 'switch' },
  call: { label: '电话', icon: 'phone' },
  grab: { label: '抢客', icon: 'target' }, // from the public pool
  toPublicPool: { label: '移入公客池', icon: 'users' },

  // Buttons for several chosen cards, beside `yrljx`
  distribution: { label: '分配', icon: 'switch' },
  movePublic: { label: '移入公客池', icon: 'users' },
  setOverdue: { label: '设置免逾期', icon: 'shield' },
  cancelOverdue: { label: '取消免逾期', icon: 'alarm' },
  hfkh: { label: '恢复客户', icon: 'undo' }, // from the dustbin

  // The menu "更多操作"
  txgj: { label: '写跟进', icon: 'notes' }, // a follow-up
  bq: { label: '标签', icon: 'tag' },
  bjzl: { label: '编辑资料', icon: 'edit' },
  editEnterprise: { label: '编辑企业资料', icon: 'building' },
  customer: { label: '转为客户', icon: 'user-plus' }, // turns a clue into a customer
  xsbjzl: { label: '编辑线索', icon: 'pencil' }, // edits a clue
  yrgkc: { label: '移入公客池', icon: 'users' }, // to the public pool
  yrljx: { label: '移入垃圾箱', icon: 'trash' }, // to the dustbin
  pkjy: { label: '盘客建议', icon: 'bulb' }, // a manager's suggestion to the consultant
  szmyq: { label: '设置免逾期', icon: 'shield' }, // exempts from overdue, in lists
  qxmyq: { label: '取消免逾期', icon: 'alarm' },
  szyq: { label: '设置免逾期', icon: 'shield' }, // exempts from overdue, on the customer's page
  qxyq: { label: '取消免逾期', icon: 'alarm' },
  fqrc: { label: '发起认筹', icon: 'money' }, // a pre-subscription
  aidc: { label: 'AI洞察', icon: 'sparkles' }, // opens the customer in the sibling app
  lmkh: { label: '联名客户', icon: 'link' }, // adds joint customers
  bqyh: { label: '补全号码', icon: 'mobile' }, // completes a hidden phone number
  zdkh: { label: '置顶', icon: 'pin' },
  qxzd: { label: '取消置顶', icon: 'unpin' },
}

export type CustomerAction = keyof typeof customerActions
/** "more" opens the menu. */
export type CardButton = CustomerAction | 'more'
