/** The kinds of reminders: the page that each opens, and its picture while it is open and once it is done. */
export interface TodoLink {
  path: string
  icon: string
  disIcon: string
}

const detail = '/qvapp-customer/detail/index'

export const todoLinkTable: Readonly<Record<string, TodoLink>> = {
  aivoice_no_level_two: { path: detail, icon: 'i-hlv-dialogue-ai', disIcon: 'chat' },
  panke_cus_sale_perfect: { path: detail, icon: 'i-hlv-panke-pro', disIcon: 'clipboard' },
  memo_reminder: { path: detail, icon: 'i-hlv-beiw', disIcon: 'alarm' },
  aivoice_visit_new: {
    path: '/qvapp-aicard/customer-list/index',
    icon: 'i-hlv-chakan',
    disIcon: 'headphones',
  },
  customer_intent_pending_confirm: {
    path: '/qvapp-customer/intent/index',
    icon: 'i-hlv-star-fill',
    disIcon: 'star',
  },
  departure_follow_content_new: {
    path: '/qvapp-super-info/super-info/preview',
    icon: 'i-hlv-feishu-fill-c',
    disIcon: 'message',
  },
  panke_cus_event_new: {
    path: '/qvapp-beta/collect-cus-info/index',
    icon: 'i-hlv-ziliao',
    disIcon: 'file',
  },
}
