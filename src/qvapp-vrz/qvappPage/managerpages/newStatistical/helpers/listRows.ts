/** The rows of the lists behind the figures. */
import dayjs from 'dayjs'
import type { CustomerCard } from '@/qvapp-vrz/util/api/records'
import {
  firstFilled,
  firstList,
  firstPresent,
  firstText,
  type LooseRecord,
  textOf,
  isEmpty,
  recordsOf,
} from '@/utils/looseFields'
import { maySeePhones } from '@/vorenza/qv-base/utils/phone'

/**
 * When none of these keys holds a list, the payload itself is taken as the rows.
 */
export const readListRows = (payload: unknown) =>
  recordsOf(firstList(payload, 'data', 'records', 'list', 'rows', 'content') ?? payload)

export const readListTotal = (payload: unknown) => firstFilled(payload, 'totalRecords', 'total', 'totalCount')

export function formatStatDateTime(time: unknown): string {
  if (isEmpty(time)) return ''
  const text = String(time)
  // Digits count as milliseconds and must become a number first, because dayjs would read a digit
  // string as a calendar date. Text that it can't parse is returned unchanged.
  const date = dayjs(/^\d+$/.test(text) ? Number(text) : text)
  return date.isValid() ? date.format('YYYY-MM-DD HH:mm:ss') : text
}

/**
 * Users who may see phones in lists get the text unmasked. For the others each number of a
 * comma-separated text is masked by itself.
 */
export function maskStatPhone(phone: unknown): string {
  const text = textOf(phone).trim()
  if (maySeePhones('viewList')) return text
  // A number that already holds * or # is only brought to the # style. Otherwise spaces and a
  // leading digit prefix go first, since the last pattern needs bare digits: 12_13812345678
  // becomes 138####5678. That pattern needs at least eight digits, and a shorter number stays as
  // it is.
  const mask = (number: string) =>
    /[*#]/.test(number)
      ? number.replaceAll('*', '#')
      : number
          .replace(/\s/g, '')
          .replace(/^\d+_/, '')
          .replace(/^(\d{3})\d+(\d{4})$/, '$1####$2')
  return text
    .split(',')
    .map(number => mask(number.trim()))
    .join(',')
}

/** The clue cards mask a mobile number whatever the tenant's setting. */
export function formatCluePhone(phone: string): string {
  const number = phone.replace(/\s/g, '')
  // Also lets a number that `maskStatPhone` has already masked through untouched.
  if (/[*#]/.test(number)) return number.replaceAll('*', '#')
  return number.length === 11 ? `${number.slice(0, 3)}####${number.slice(-4)}` : number || '-'
}

/**
 * The keys stand in one text, in order of preference. The result is never null, so callers can
 * chain their own fallback with `||`.
 */
const first = (row: LooseRecord, keys: string) => firstFilled(row, ...keys.split(' ')) ?? ''
const timeIn = (row: LooseRecord, keys: string) => formatStatDateTime(first(row, keys))
const namesOf = (people: unknown) =>
  recordsOf(people)
    .map(one => firstText(one, 'cusName', 'name'))
    .filter(Boolean)
    .join(',')

/**
 * Shared by the follow time and the trade time, so a change of order here moves both.
 */
const tradeTimes = 'returnTime paymentTime tradeTime preTime subTime signTime'

const copiedKeys = (
  'oppId cusId tradeId estateId saleId salePhone cusStage intentLevel intentLevelDesc oppType cusType ' +
  'enterpriseName exemptionLate overDay waitExpiredDay ifHidePhone toppingFlag lastLocus'
).split(' ')

/**
 * The copied fields come first, so the ones worked out below win if a key is ever in both.
 * `latestFollowTime` tries real follow-ups, then the trade times and at last `createTime`, so a
 * customer without a follow-up can still show a time. The names in `cusItemList` are used only
 * when the row has no name of its own.
 */
export const mapStatCustomerRow = (row: LooseRecord): CustomerCard => ({
  ...Object.fromEntries(copiedKeys.map(key => [key, row[key]])),
  name: textOf(first(row, 'cusName name customerName') || namesOf(row.cusItemList) || '未知客户'),
  avatar: first(row, 'avatar avatarUrl'),
  phone: maskStatPhone(first(row, 'phone cusPhone')),
  saleName: textOf(first(row, 'saleName consultantName serviceName')),
  cusStatus: first(row, 'cusStatus customerStatus'),
  perfectScale: first(row, 'perfectScale perfectRate completionRate'),
  latestFollowTime: timeIn(row, `latestFollowTime followTime latestTrackTime ${tradeTimes} createTime`),
  latestVisitTime: timeIn(row, 'latestVisitTime visitTime arrivalTime arriveTime firstVisitTime'),
})

const houseKeys =
  'houseNo house houseName roomNo roomFullName tradeHouse tradeHouseName roomName transactionHouse ' +
  'transactionHouseName dealHouse dealHouseName returnHouse returnHouseName payHouse payHouseName'

/**
 * Extends the customer card with the trade's time and house. Without any trade time it shows the
 * card's follow time, and without a house a dash.
 */
export function mapStatTradeCustomerRow(row: LooseRecord): CustomerCard {
  const card = mapStatCustomerRow(row)
  return {
    ...card,
    trackPrimaryValue: timeIn(row, `${tradeTimes} transactionTime dealTime payTime`) || card.latestFollowTime,
    trackSecondaryValue: first(row, houseKeys) || '-',
  }
}

/**
 * The phone goes through both masks: `maskStatPhone` may return a full number to a permitted user,
 * and `formatCluePhone` then still hides the middle of an 11-digit one.
 */
export const mapStatClueRow = (row: LooseRecord): CustomerCard => ({
  estateClueId: row.estateClueId,
  clueId: first(row, 'estateClueId clueId'),
  oppId: row.oppId,
  cusId: row.cusId,
  name: textOf(first(row, 'nickName cusName name') || '未知客户'),
  phone: formatCluePhone(maskStatPhone(row.phone)),
  cusStage: row.clueStage,
  saleName: textOf(row.saleName),
  saleId: textOf(row.saleId),
  latestAssignTime: formatStatDateTime(row.latestAssignTime),
  latestVisitTime: formatStatDateTime(row.latestVisitTime),
})

export type ReportRow = ReturnType<typeof mapStatReportRow>

export const mapStatReportRow = (row: LooseRecord) => ({
  repId: textOf(row.repId),
  name: textOf(first(row, 'repName cusName') || '未知客户'),
  estateName: textOf(first(row, 'estateName projectName')),
  phone: maskStatPhone(first(row, 'repPhone phone')),
  recommendTime: timeIn(row, 'repTime createTime'),
  brokerName: textOf(row.agentName),
  status: textOf(first(row, 'judgeStatusStr repStatusStr')),
})

export type DealRow = ReturnType<typeof mapStatDealRow>

const orDash = (value: unknown) => textOf(value) || '-'

/**
 * Unlike on the customer card, `cusItemList` comes before the single name here, so a deal with two
 * buyers shows both, joined by a comma.
 */
export const mapStatDealRow = (row: LooseRecord) => ({
  name: orDash(namesOf(row.cusItemList) || first(row, 'cusName name customerName')),
  price: orDash(firstPresent(row, 'price', 'tradeMoney', 'totalMoney', 'amount')),
  houseNo: orDash(first(row, 'houseNo house houseName roomNo roomFullName')),
  area: orDash(first(row, 'area buildArea roomArea')),
  time: orDash(timeIn(row, 'time tradeTime subTime signTime createTime')),
})
