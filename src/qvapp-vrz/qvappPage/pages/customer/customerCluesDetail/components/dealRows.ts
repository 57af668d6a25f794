/** The labelled rows of a customer's deals. */
import { listOf } from '@/qv-base/http/dataOf'
import type { DealRecord, PreSubscriptionRecord } from '@/qvapp-vrz/util/api/customerHistory'
import { customerPhoneText } from '@/utils/customerText'
import { withCommas } from '@/utils/money'

const statusText = {
  pres: ['关闭', '正常', '转认购', '转签约'],
  subs: ['关闭', '正常', '转签约'],
  signs: ['关闭', '正常'],
}

const isMissing = (value: unknown) => value == null || value === ''

const formatMoney = (value: unknown) => (isMissing(value) ? '' : withCommas(value))

const statusOf = (kind: keyof typeof statusText, status: unknown) =>
  isMissing(status) ? '' : (statusText[kind][Number(status)] ?? '未知状态')

const consultantOf = ({ saleName, salePhone }: DealRecord) =>
  [saleName, customerPhoneText(salePhone)].filter(Boolean).join(' ')

const rowsOf = (values: Record<string, string | undefined>) =>
  Object.entries(values).map(([name, value]) => ({ name, value: value || '-' }))

export const preSubscriptionRows = (record: PreSubscriptionRecord) =>
  rowsOf({
    '房源名称：': record.houseName,
    '置业顾问：': consultantOf(record),
    '认筹金额：': formatMoney(record.preMoney),
    '认筹时间：': record.preDate,
    '失效时间：': record.expireTime,
    '认筹状态：': statusOf('pres', record.preStatus),
    ...(String(record.preStatus) === '0' && { '关闭原因：': record.closeReason }),
  })

export function dealRows(kind: 'subs' | 'signs', record: DealRecord) {
  const word = kind === 'subs' ? '认购' : '签约'
  const facts = rowsOf({
    '房源名称：': record.houseName,
    '置业顾问：': consultantOf(record),
    [`${word}金额：`]: formatMoney(record.dealMoney),
    [`${word}时间：`]: record.dealDate,
    [`${word}状态：`]: statusOf(kind, record.status),
  })
  const payments = listOf(record.payments).map(({ name, money, paidTime }) => ({
    name: `${name || '款项'}：`,
    value: `${formatMoney(money)}（${paidTime ? `${paidTime.slice(0, 10)} 已付` : '待付'}）`,
  }))
  return [...facts, ...payments]
}
