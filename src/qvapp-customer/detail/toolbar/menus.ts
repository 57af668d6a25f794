import type { DetailMenu } from '@/qvapp-customer/utils/detailMenus'

/** One action of the bar at the bottom of the customer's page. `type` says what a tap does. */
export interface ToolbarMenu extends DetailMenu {
  dot?: string | boolean
  url?: string
  /** `url` is a route with placeholders. */
  isToolbarRoute?: boolean
  /** A card that the server configured, and its id there. */
  isDynamic?: boolean
  id?: string
}

const blue = { bg: '#F0F5FF', color: '#4A88FF' }
const green = { bg: '#EAF8F6', color: '#10C6C2' }

const menu = (type: string, title: string, icon: string, more: Partial<ToolbarMenu> = blue): ToolbarMenu => ({
  title,
  type,
  icon,
  ...blue,
  ...more,
})

export const ownMenus = {
  visitorOrder: menu('visitorOrder', '开始接待', 'i-hlv-reception-ana', { ...green, hidden: false }),
  editCustomer: menu('editCustomer', '编辑客户', 'i-hlv-baimiao', { hidden: true }),
  sendSms: menu('send-sms', '发送短信', 'i-hlv-text-message'),
  vorenza: [
    menu('vorenza-follow-up', '填写跟进', 'i-hlv-genjin'),
    menu('vorenza-edit', '编辑资料', 'i-hlv-ziliao'),
  ],
  sop: menu('reception-pro', '发起盘客', 'i-hlv-panke-pro'),
}

export interface ToolbarIds {
  customerId: string
  aiVoiceId: string
  thirdId: string
}

const always = [
  'send-sms',
  'visitorOrder',
  'editCustomer',
  'chooseCollaborator',
  'reception-pro',
  'remark',
  'super-six',
  'step-by-step',
  'beauty-plan',
  'qv-cus-predict',
  'qv-cus-start-reception',
  'qv-cus-click-call-phone',
]
const needs: Record<keyof ToolbarIds, string[]> = {
  customerId: ['customerPainPoint', 'lyrics', 'plate', 'deal-analysis'],
  aiVoiceId: ['portrait', 'bind', 'check', 'visiting'],
  thirdId: ['vorenza-follow-up', 'vorenza-edit'],
}

/** Drawn as available; a tap reaches the page either way. */
export const isAble = (type: string, ids: ToolbarIds) =>
  always.includes(type) ||
  (Object.keys(needs) as (keyof ToolbarIds)[]).some(key => needs[key].includes(type) && Boolean(ids[key]))
