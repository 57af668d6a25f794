/** The desk registers a customer who is on file, and the consultant confirms: the record stays as it was. */
import { expect, it } from 'vitest'
import { type Account, moduleAccounts } from '../../backend/tour'
import { world } from '../../backend/world'
import { openPhone, type Phone } from '../phone'
import { differences, readRecord } from './forms'

const desk = '/qvapp-reception/receptionPages/visitorRegister'

async function enterPhone({ visit, top }: Phone, number: string) {
  await visit(`${desk}/input`)
  await top.getByLabel('客户手机号').pressSequentially(number)
}

async function scanCode({ visit, top, page }: Phone, number: string) {
  const report = world.sales.reports.ofEstate('1102').findLast(one => one.phone === number)!
  await visit(`${desk}/index`)
  await top.getByRole('button', { name: '渠道带看' }).tap()
  await page.getByRole('dialog', { name: '扫一扫' }).waitFor()
  const code = JSON.stringify({ reqId: report.id, estateId: '5102', saleId: '' })
  await page.evaluate(text => window.phone.scan(text), code)
}

const inLargeProject = { atDesk: moduleAccounts.desk, consultant: moduleAccounts.consultant, project: '5102' }
interface Registration {
  atDesk: Account
  consultant: Account
  /** The module's id. */
  project: string
  customer: string
  open: typeof enterPhone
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
])('a customer registered %s keeps tags, name and owner', async (_, registration) => {
  const { phone: number, oppId, cusId } = world.customers.find(registration.customer)!
  const [clerk, consultant] = await Promise.all(
    [registration.atDesk, registration.consultant].map(as => openPhone({ as })),
  )
  await consultant.visit('/qvapp-vrz/qvappPage/pages/customer/index')
  // The desk is offered only those who have signed in.
  await readRecord(consultant, ['/vazaviv-crm/crm/sign/c/sale-sign', { estateId: registration.project }])

  async function read() {
    const app = '/vazaviv-crm/crm/customer-center/app/v1'
    const card = await readRecord(consultant, `${app}/single-info?oppId=${oppId}`)
    const { name, phone, saleId, tagList } = card
    const { form } = await readRecord(consultant, `/crm/v2/get-cus-detail?oppId=${oppId}&cusId=${cusId}`)
    return { name, phone, saleId, tagList, form }
  }
  const before = await read()
  expect(before.tagList).not.toEqual([])

  await registration.open(clerk, number)
  const submit = clerk.top.getByRole('button', { name: '提交' })
  const saved = clerk.page.waitForResponse(response => response.url().endsWith('/crm/visit/v1/visit'))
  await submit.tap()
  const { visitId } = (await (await saved).json()).data
  await readRecord(consultant, ['/vazaviv-crm/crm/visit/v1/sale/reception', { visitId }])
  expect(differences(before, await read())).toEqual([])
  await Promise.all([clerk.close(), consultant.close()])
})
