import type { Phone } from '../phone'
import { describeEditForms } from './forms'

/** The other tests change other customers. */
const vorId = '10100042'
const detail = `/customer/customer/detail/${vorId}`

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

describeEditForms('consultant', [
  {
    name: 'customer',
    route: `/qvapp-customer/customer/edit?vorId=${vorId}`,
    field: '工作单位',
    request: '/customer/phone/update/v2',
    record: detail,
    at: '工作单位',
  },
  {
    name: 'field of a profile',
    route: `/qvapp-customer/detail/index?id=${vorId}`,
    open: phone => openProfileField(phone, '客户描述'),
    field: phone => phone.top.getByPlaceholder('请填写'),
    request: '/customer/portrait/submit',
    record: detail,
    at: '客户描述',
  },
])
