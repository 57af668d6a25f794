/** The labelled rows of a customer's deals. */
import { listOf } from '@/qv-base/http/dataOf'
import type { DealRecord, PreSubscriptionRecord } from '@/qvapp-vrz/util/api/customerHistory'
import { customerPhoneText } from '@/utils/customerText'
import { textOf } from '@/utils/looseFields'
import { withCommas } from '@/utils/money'

/**
 * The position in statuses is the status number, so the order must not change. For a
 * pre-subscription, 0 reads 关闭 and 3 reads 转签约.
 */
const kinds = {
  pres: { word: '认筹', field: 'pre', statuses: ['关闭', '正常', '转认购', '转签约'] },
  subs: { word: '认购', field: 'sub', statuses: ['关闭', '正常', '转签约'] },
  signs: { word: '签约', field: 'sign', statuses: ['关闭', '正常'] },
} as const

/**
 * Zero is a real amount and a real status, so a plain truth test would lose it.
 */
const isMissing = (value: unknown) => value == null || value === ''

/**
 * The consultant comes either as separate name and phone or as one text such as "name phone". The
 * text is split at spaces so that the phone can be formatted on its own.
 */
function consultantOf({ saleName, salePhone, sale, belong }: DealRecord & PreSubscriptionRecord) {
  const texts = saleName || salePhone ? [saleName, salePhone] : textOf(sale || belong).split(' ')
  return texts.map(customerPhoneText).filter(Boolean).join(' ')
}

function factsOf(kind: keyof typeof kinds, record: DealRecord & PreSubscriptionRecord, more = {}) {
  const { word, field, statuses } = kinds[kind]
  // The field prefix makes the names to read: "pre" gives preMoney and preStatus, "sign" gives
  // signMoney and signStatus.
  const [money, status] = [record[`${field}Money`], record[`${field}Status`]]
  // The rows appear in the order of these keys, so extra rows stand between the date and the
  // status. A status beyond the list reads 未知状态, and the reason for closing is added only for
  // status 0.
  const values: Record<string, string | null | undefined> = {
    '房源名称：': record.houseName,
    '置业顾问：': consultantOf(record),
    [`${word}金额：`]: isMissing(money) ? '' : withCommas(money),
    [`${word}时间：`]: record[`${field}Date`],
    ...more,
    [`${word}状态：`]: isMissing(status) ? '' : (statuses[Number(status)] ?? '未知状态'),
    ...(String(status) === '0' && { '关闭原因：': record.closeReason }),
  }
  // Empty values turn into "-". An amount of 0 is already the text "0" by now and is kept.
  return Object.entries(values).map(([name, value]) => ({ name, value: value || '-' }))
}

export const preSubscriptionRows = (record: PreSubscriptionRecord) =>
  factsOf('pres', record, { '失效时间：': record.expireTime })

/**
 * Payments are appended as rows of their own and not merged into the keyed facts, where two
 * payments of the same name would overwrite each other.
 */
export const dealRows = (kind: keyof typeof kinds, record: DealRecord) => [
  ...factsOf(kind, record),
  // "-" stands for no payment.
  ...listOf(record.returnDetailList)
    .filter(({ payName }) => payName !== '-')
    .map(({ payName, payReally, payCloseTime }) => ({
      name: `${payName || '款项'}：`,
      value: [payReally || '-', payCloseTime && `应收时间 ${payCloseTime}`].filter(Boolean).join('\n'),
    })),
]
