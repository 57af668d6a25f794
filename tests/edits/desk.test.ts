/** The desk registers a customer who is on file, and the consultant confirms: the record stays as it was. */
import { expect, it } from 'vitest'
import { type Account, moduleAccounts } from '../../backend/tour'
import { world } from '../../backend/world'
import { maskPhone } from '../../backend/world/names'
import { appUrl, openPhone, type Phone } from '../phone'
import { differences, readRecord } from './forms'

const desk = '/qvapp-reception/receptionPages/visitorRegister'
const { opportunities, reports } = world.sales

/** The agent gave only the ends of these numbers. */
const hiddenReports = reports
  .ofEstate('1102')
  .filter(one => one.hidden && one.verdict === 'valid' && reports.statusOf(one) === 0)
/**
 * Two numbers count as alike when their masked forms are equal, which is all that a hidden number
 * lets one compare.
 */
const hasSameEnds = (one: string, other: string) => maskPhone(one) === maskPhone(other)
/** A customer with tags whose number fits such a report, their own or somebody else's. */
const reportedCustomer = (isOwn: boolean) =>
  opportunities
    .ofEstate('1102')
    .find(
      ({ customer, tags }) =>
        ['9033', '9034'].includes(customer.consultantId) &&
        Object.keys(tags).length &&
        hiddenReports.some(
          report =>
            hasSameEnds(report.phone, customer.phone) && report.customer === (isOwn ? customer : undefined),
        ),
    )!.customer

async function enterPhone({ visit, top }: Phone, number: string) {
  await visit(`${desk}/input`)
  await top.getByLabel('客户手机号').pressSequentially(number)
}

/**
 * Scans the code of the latest report with this number. The number must belong to a report of the
 * project, or there is no id to put into the code.
 */
async function scanCode({ visit, top, page }: Phone, number: string) {
  const report = reports.ofEstate('1102').findLast(one => one.phone === number)!
  await visit(`${desk}/index`)
  await top.getByRole('button', { name: '渠道带看' }).tap()
  // The scanner has to be open before a code is handed to it.
  await page.getByRole('dialog', { name: '扫一扫' }).waitFor()
  const code = JSON.stringify({ reqId: report.id, estateId: '5102', saleId: '' })
  await page.evaluate(text => window.phone.scan(text), code)
}

/**
 * Scans a report that belongs to no customer but looks like the given number. The desk then puts
 * the visit down to the customer offered first, instead of completing the number.
 */
async function pickLookalike(phone: Phone, number: string) {
  await scanCode(phone, hiddenReports.find(one => !one.customer && hasSameEnds(one.phone, number))!.phone)
  await phone.page.getByRole('button', { name: '稍后补全' }).tap()
  await pick(phone, '为该客户创建新接访单')
}

/**
 * The visitor signs in with the customer's full number but a name given here. As the test compares
 * names, the one on file must survive this.
 */
async function pickForSignIn(phone: Phone, number: string) {
  const form = { name: '顾小满', phone: number }
  await phone.page.request.post(appUrl('/open-api/visitor-sign/5102'), { form })
  await phone.visit(`${desk}/auto`)
  await phone.top.getByRole('button', { name: /顾小满/ }).tap()
  await pick(phone, '为该客户编辑接访单')
}

async function pick({ top }: Phone, name: string) {
  // The button shows that the choices have arrived. The first one is selected before the button is
  // tapped.
  const button = top.getByRole('button', { name })
  await button.waitFor()
  await top.getByRole('radio').first().tap()
  await button.tap()
}

const inLargeProject = { atDesk: moduleAccounts.desk, consultant: moduleAccounts.consultant, project: '5102' }
interface Registration {
  atDesk: Account
  consultant: Account
  /** The module's id. */
  project: string
  customer: string
  open: typeof enterPhone
  /** Is added to those that the customer has. */
  tag?: string
}
/** Whom the desk picks for a masked number. */
const picked = (isOwn: boolean) => {
  // The customer's own consultant has to confirm the visit, so the account is looked up from the
  // customer instead of being the usual one.
  const { vorId, consultantId } = reportedCustomer(isOwn)
  const consultant = world.people.get(consultantId).phone as Account
  return { ...inLargeProject, consultant, customer: vorId, tag: '需要车位' }
}

it.each<[string, Registration]>([
  ['by phone', { ...inLargeProject, customer: '10290001', open: enterPhone }],
  ['by an agent’s code', { ...inLargeProject, customer: '10290002', open: scanCode }],
  [
    'on a form without tags',
    {
      atDesk: 'reception',
      consultant: 'consultant',
      project: '5101',
      customer: '10190021',
      open: enterPhone,
    },
  ],
  ['as the one behind a hidden number', { ...picked(false), open: pickLookalike }],
  ['as the one who has signed in', { ...picked(true), open: pickForSignIn }],
])('a customer registered %s keeps tags, name and owner', async (_, registration) => {
  // Each way of opening the form gets the same full number and decides itself whether to type it,
  // scan it or sign in with it.
  const { phone: number, oppId, cusId } = world.customers.find(registration.customer)!
  const [clerk, consultant] = await Promise.all(
    [registration.atDesk, registration.consultant].map(as => openPhone({ as })),
  )
  await consultant.visit('/qvapp-vrz/qvappPage/pages/customer/index')
  // The desk is offered only those who have signed in.
  await readRecord(consultant, ['/vazaviv-crm/crm/sign/c/sale-sign', { estateId: registration.project }])

  // Collects what must survive from two records: the card with name, phone, owner and tags, and
  // the fields of the form.
  async function read() {
    const app = '/vazaviv-crm/crm/customer-center/app/v1'
    const card = await readRecord(consultant, `${app}/single-info?oppId=${oppId}`)
    const { name, phone, saleId, tagList } = card
    const { form } = await readRecord(consultant, `/crm/v2/get-cus-detail?oppId=${oppId}&cusId=${cusId}`)
    return { name, phone, saleId, tagList, form }
  }
  const before = await read()
  // Without tags at the start, the test could not show that they are kept.
  expect(before.tagList).not.toEqual([])

  await registration.open(clerk, number)
  const submit = clerk.top.getByRole('button', { name: '提交' })
  // A tag is added only for the customers picked from a list, so that the old tags must survive a
  // change of tags too.
  if (registration.tag) {
    const popup = clerk.page.getByRole('dialog')
    await clerk.top.getByRole('button', { name: /^客户标签/ }).tap()
    await popup.getByText(registration.tag, { exact: true }).tap()
    await popup.getByRole('button', { name: '确定' }).tap()
    await popup.waitFor({ state: 'detached' })
  }
  // Listens before the tap. The address must end this way, so the consultant's request for the
  // reception, which goes on after it, does not match.
  const saved = clerk.page.waitForResponse(response => response.url().endsWith('/crm/visit/v1/visit'))
  await submit.tap()
  const { visitId } = (await (await saved).json()).data
  // The consultant confirms here. The second read has to come after this, as it checks the record
  // once both have done their part.
  await readRecord(consultant, ['/vazaviv-crm/crm/visit/v1/sale/reception', { visitId }])
  const after = await read()
  // Together with the next line this holds only if an added tag does not count as a difference.
  expect(differences(before, after)).toEqual([])
  expect(JSON.stringify(after.tagList)).toContain(registration.tag ?? '')
  await Promise.all([clerk.close(), consultant.close()])
})
