/*
 * Edits one answer about a customer in two ways: within the whole review, and as a single field.
 * Both rows read the same customer record, so either form must leave its other keys alone.
 */
import { world } from '../../backend/world'
import { describeEditForms } from './forms'

const [lin] = world.customers.ofEstate('1101')
/**
 * The route needs a review that belongs to this very customer, or the record read back wouldn't
 * show the edit.
 */
const [{ eventRecordId }] = world.reviews.ofCustomer(lin)
const record = `/customer/customer/detail/${lin.vorId}`
const at = '工作单位'

describeEditForms('consultant', [
  {
    name: 'review',
    route: `/qvapp-beta/collect-cus-info/index?eventRecordId=${eventRecordId}`,
    field: phone => phone.top.locator('article', { hasText: at }).getByRole('textbox'),
    save: '提交',
    request: '/panke/table?',
    record,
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
    record,
    at,
  },
])
