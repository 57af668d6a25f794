/*
 * Runs the edit check on the forms for clues, customers and cards, under three accounts. The two
 * clue forms edit the same clue, but save by different requests and are read back from different
 * records. The customer form is run as consultant and as manager, with the same request and record
 * for both.
 */
import { moduleAccounts } from '../../backend/tour'
import { describeEditForms } from './forms'

const pages = '/qvapp-vrz/qvappPage/pages'

describeEditForms('consultant', [
  {
    name: 'clue',
    route: `${pages}/clues/editorClues/index?clueId=4601000004`,
    field: '备注',
    save: '完成',
    request: '/clue-form-save',
    record: '/vazaviv-crm/estate-clue/v1/clue-form?estateClueId=4601000004',
    at: '备注',
  },
  {
    name: 'note on a clue',
    route: `${pages}/customer/editorClues/index?clueId=4601000004`,
    field: '备注',
    save: '完成',
    request: '/clue-link/v1/edit',
    record: '/vazaviv-crm/estate-clue/v1/detail?estateClueId=4601000004',
    at: 'remark',
  },
  {
    name: 'customer',
    route: `${pages}/clienteleEdit/index?oppId=40100001&cusId=50100001`,
    field: '备注',
    request: '/crm/v3/save-cus',
    record: '/crm/v2/get-cus-detail?oppId=40100001',
    at: '备注',
  },
])

describeEditForms(moduleAccounts.consultant, [
  {
    name: 'AI card',
    route: `${pages}/aiCard/edit`,
    // The signature lies in a popup: its 确定 only takes over the text, and the page's 保存 sends it.
    open: phone => phone.top.getByRole('button', { name: '个性签名' }).tap(),
    field: phone => phone.top.getByPlaceholder('请输入个性签名'),
    confirm: '确定',
    request: '/update-card',
    record: '/vazaviv-sale/ai-card/v1/query-card',
    at: 'slogan',
  },
  {
    name: 'text of the business card',
    route: `${pages}/aiCard/setCard`,
    // Here the popup's 确定 sends the request itself. It is therefore `save` and not `confirm`,
    // because the wait for the response starts only after `confirm` was tapped.
    open: phone => phone.top.getByRole('button', { name: '微信号' }).tap(),
    field: phone => phone.top.getByPlaceholder('请输入微信号'),
    save: '确定',
    request: '/card/v1/wx',
    record: '/api/v3/get-card',
    at: 'saleWx',
  },
])

describeEditForms('manager', [
  {
    name: 'customer, completed by a manager',
    route: '/qvapp-vrz/qvappPage/managerpages/clienteleEdit/index?oppId=40100001&cusId=50100001',
    field: '备注',
    request: '/crm/v3/save-cus',
    record: '/crm/v2/get-cus-detail?oppId=40100001',
    at: '备注',
  },
])
