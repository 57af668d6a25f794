/*
 * Lists visits to the reception desk pages, from registering and matching a visitor to choosing a
 * consultant, checking in and printing, and to the consultant's pages that follow. Paths are built
 * from two prefixes, and most desk visits share one account. Visitor and visit ids are fixed
 * values of the sample data, so they have to change together with it.
 */
import { moduleAccounts, type Tour } from '../tour'

const desk = 'qvapp-reception/receptionPages'
const pages = 'qvapp-vrz/qvappPage/pages'
/**
 * Named after the visit's key so that `{ as, ... }` works in shorthand. Visits for another role
 * write `as` out or leave it off.
 */
const as = moduleAccounts.desk
const { consultant } = moduleAccounts
/**
 * Sends the phone with its middle digits masked, together with the report id, and the page must
 * still find 林晓.
 */
const hidden = { phone: '138****6620', repId: '4401000001' }

/**
 * The registration page is driven by `pageType`: `create` takes a phone alone, while `edit` and
 * `detail` also take a `visitId`. An id of 1 must end in the "reception data is empty" text. Visit
 * 4502000015 serves both the detail and the print page, which must name the same visitor. The
 * voice helper and web view visits name no text.
 */
export default {
  [`${desk}/visitorRegister/index`]: { as, shows: '客户扫小程序码进行登记' },
  [`${desk}/visitorRegister/input`]: { as, shows: '请输入客户手机号' },
  [`${desk}/visitorRegister/auto`]: { as, shows: '江思琪' },
  [`${desk}/visitorRegister/edit`]: [
    { as, query: { pageType: 'create', registerMode: 'sddj', phone: '13912340001' }, shows: '轮班顾问' },
    { as, query: { pageType: 'edit', visitId: '4502000001', phone: '13711901563' }, shows: '登记时间' },
    { as, query: { pageType: 'detail', visitId: '4502000015', phone: '15903100541' }, shows: '郭婕' },
    { as, query: { pageType: 'detail', visitId: '1', phone: '13912340001' }, shows: '接访数据为空' },
  ],
  [`${desk}/visitorOrder/reception`]: { as, shows: '方若曦' },
  [`${desk}/matching/index`]: [
    {
      as: 'reception',
      query: { pageSource: 'sddj', phoneCorrect: 'MOHU', areaCode: '86', phoneContent: '12346620' },
      shows: '林晓',
    },
    {
      as,
      query: { pageSource: 'zzdj', phoneCorrect: 'ALL', phone: '13912340001', visitId: '1' },
      shows: '暂无数据',
    },
  ],
  [`${desk}/matching/repeIndex`]: { as: 'reception', query: hidden, shows: '林晓' },
  [`${desk}/selectConsultant/index`]: { as, query: { saleId: '79033' }, shows: '已选：苏念' },
  [`${desk}/codeToCheckIn/checkIn`]: { as, shows: '江湾壹号' },
  [`${desk}/codeToCheckIn/checkInList`]: { as, shows: '贺临川' },
  [`${desk}/print/index`]: { as, query: { visitId: '4502000015' }, shows: '郭婕' },
  [`${pages}/visitorOrder/consultant`]: { as: consultant, query: { idType: 3 }, shows: '置业顾问：程野' },
  [`${pages}/visitorFollowUp/index`]: [
    { query: { pageType: 'edit', oppId: '40100001', cusId: '50100001' }, shows: '上门拜访' },
    { query: { pageType: 'detail', oppId: '40100001', visitId: '4501000005' }, shows: '林晓' },
    { as: consultant, query: { pageType: 'edit', oppId: '40200001' }, shows: '当前客户不属于你' },
  ],
  [`${pages}/codeToCheckIn/index`]: { as: consultant, shows: '程野' },
  [`${pages}/selectConsultant/index`]: { as: consultant, shows: '叶知秋' },
  [`${pages}/signDesk/signDesk`]: { as, shows: '江思琪' },
  [`${pages}/voiceHelper/index`]: { as: moduleAccounts.manager, query: { source: 'xsjlVoice' } },
  [`${pages}/webview/webview`]: { query: { url: '/web/sample' } },
  'qvapp-marketing/marketingPages/verifyCustomerCode/index': {
    as: moduleAccounts.channelAgent,
    query: { repId: '4402000004' },
    shows: '郭婕',
  },
} satisfies Tour
