/*
 * Changes one customer in four places: the customer form, a field of the profile, the review form
 * and a single field of a review. Each change is looked up in the same customer detail, three of
 * them under the same field. Customer and review come from the sample world, so their ids are not
 * written out here.
 */
import { world } from '../../backend/world'
import type { Phone } from '../phone'
import { describeEditForms } from './forms'

const [customer] = world.customers.ofEstate('1101')
/**
 * The customer needs at least one review, or this line already throws.
 */
const [{ eventRecordId }] = world.reviews.ofCustomer(customer)
const detail = `/customer/customer/detail/${customer.vorId}?vorId=${customer.vorId}`
const at = '工作单位'

/**
 * Opens the tab, then the field, then its editor. The click is dispatched to the tab directly, so
 * a sheet above it cannot catch it.
 */
async function openProfileField(phone: Phone, name: string) {
  // A reminder's sheet may lie over the tabs.
  await phone.top.getByRole('tab', { name: '画像', exact: true }).first().dispatchEvent('click')
  await phone.top
    .getByRole('button', { name: new RegExp(`^${name}`) })
    .last()
    .tap()
  await phone.top
    .getByRole('button', { name: /^(填写|编辑)$/ })
    .last()
    .tap()
}

// One after the other, as all of them change the same customer.
describeEditForms('consultant', [
  {
    name: 'customer',
    route: `/qvapp-customer/customer/edit?vorId=${customer.vorId}`,
    field: at,
    request: '/customer/phone/update/v2',
    record: detail,
    at,
  },
  {
    name: 'field of a profile',
    route: `/qvapp-customer/detail/index?id=${customer.vorId}`,
    open: phone => openProfileField(phone, '客户描述'),
    field: phone => phone.top.getByPlaceholder('请填写'),
    request: '/customer/portrait/submit',
    record: detail,
    at: '客户描述',
  },
  {
    name: 'review',
    route: `/qvapp-beta/collect-cus-info/index?eventRecordId=${eventRecordId}`,
    field: phone => phone.top.locator('article', { hasText: at }).getByRole('textbox'),
    save: '提交',
    request: '/panke/table?',
    record: detail,
    at,
  },
  {
    name: 'field of a review',
    route: `/qvapp-beta/panke/pankeDetail/detail?eventRecordId=${eventRecordId}`,
    async open(phone) {
      await phone.top.getByRole('button', { name: new RegExp(`^${at}`) }).tap()
      await phone.top.getByRole('button', { name: '编辑', exact: true }).tap()
    },
    field: phone => phone.top.getByPlaceholder('请填写'),
    request: '/table/field',
    record: detail,
    at,
  },
])
