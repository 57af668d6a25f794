/** Reads customers before and after a task: the record holds what the screen said, and all that nobody touched. */
import { expect } from 'vitest'
import { world } from '../../backend/world'
import type { Customer } from '../../backend/world/customers'
import type { Phone } from '../phone'
import { readRecord } from './forms'

/** Sample customers whom no other test changes, in the project of the app and in that of the sales module. */
const names = {
  own: ['凌云舒', '洛宁'],
  returning: ['晁静', '阳朔'],
  'of a colleague': ['褚怀瑾', '巫山月'],
  'of the pool': ['晏归', '荆溪'],
  joint: ['娄知远', '沃若'],
  'joint, of the pool': ['芮安', '边月'],
  'with a hidden number': ['霍亦舟', '薄言'],
  'with a virtual number': ['檀溪', '虞山'],
  'from Hong Kong': ['容与', '封岚'],
  'from Taiwan': ['詹沐', '居然'],
  'from Singapore': ['戚朗', '敖丽'],
  'with two numbers': ['尚可', '郁离'],
  'without a number': ['穆小满', '随安'],
}
type Kind = keyof typeof names

export const customerOf = (estateId: string, name: string) =>
  world.customers.ofEstate(estateId).find(one => one.name === name)!

/** The rows of a table: all kinds of customers but those with whom the task is impossible. */
export const customersBut = (estateId: '1101' | '1102', ...left: Kind[]) =>
  (Object.keys(names) as Kind[])
    .filter(kind => !left.includes(kind))
    .map(kind => [kind, customerOf(estateId, names[kind][estateId === '1101' ? 0 : 1])] as const)

type CustomerIds = Pick<Customer, 'vorId' | 'oppId' | 'cusId'>

/** Those of one customer differ only by the first digit. */
export const idsWith = (id: string): CustomerIds => {
  const [vorId, oppId, cusId] = [1, 4, 5].map(first => first + id.slice(1))
  return { vorId, oppId, cusId }
}

/** What both modules have on file, by the codes of the fields, as the project's manager sees it. */
export async function readCustomer(manager: Phone, { vorId, oppId, cusId }: CustomerIds) {
  const [card, { form }, { tagClassList, ...facts }] = await Promise.all([
    readRecord(manager, `/vazaviv-crm/crm/customer-center/app/v1/single-info?oppId=${oppId}`),
    readRecord(manager, `/crm/v2/get-cus-detail?oppId=${oppId}&cusId=${cusId}`),
    readRecord(manager, `/customer/customer/detail/${vorId}?vorId=${vorId}`),
  ])
  const { phone, saleId, cusStage, tagList } = card
  const { internationalAreaCode, intentLevel, dealStatus, valid, visitStatus } = facts
  const fields = form.flatMap(({ data }: any) => data)
  const profile = tagClassList.flatMap(({ tags }: any) => tags)
  return {
    ...Object.fromEntries(fields.map((field: any) => [field.colName, field.fieldValue])),
    ...Object.fromEntries(profile.map((field: any) => [field.code, field.tagValue])),
    ...{ internationalAreaCode, intentLevel, dealStatus, valid, visitStatus, phone, saleId, cusStage },
    tag: tagList.flatMap(({ childrenTags }: any) => childrenTags.map(({ tagName }: any) => tagName)),
  }
}

/** Only what the task returns may have changed. */
export async function expectChanges(
  manager: Phone,
  customer: CustomerIds,
  task: (before: Record<string, any>) => Promise<object>,
) {
  const before = await readCustomer(manager, customer)
  const changes = await task(before)
  expect(await readCustomer(manager, customer)).toEqual({ ...before, ...changes })
}

/** The same choices, in any order. */
export const sameChoices = (wanted: string[]) => {
  const text = (choices: string[]) => [...choices].sort().join()
  return expect.toSatisfy(
    (now: string | string[]) => text([now].flat().join('、').split('、')) === text(wanted),
  )
}

/** Taps the button and returns what the server answers. */
export async function save({ page, top }: Phone, name: string, request: RegExp) {
  const [response] = await Promise.all([
    page.waitForResponse(one => request.test(one.url()) && one.request().method() === 'POST'),
    top.getByRole('button', { name, exact: true }).last().tap(),
  ])
  const answer = await response.json()
  expect(answer).toMatchObject({ code: '0' })
  return answer.data
}

/** The numbers that were dialled since the page was opened. */
export const callsOf = ({ page }: Phone) =>
  page.evaluate(() =>
    window.phone.log.filter(({ call }) => call === 'apps.dial').map(({ args }) => String(args[0])),
  )
