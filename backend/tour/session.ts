/*
 * Pairs the login, workbench, account settings and web view pages with accounts, queries and
 * expected texts. Most pages before login are entered as 'nobody', and the workbench is listed per
 * role. The queries for a phone number and for a web page are shared constants.
 */
import type { Tour } from '../tour'

/**
 * Used both for the login form opened with a number and for the forced password reset.
 */
const phone = '13800000001'
/**
 * The title is also the text the web view pages expect, so changing it here means changing those
 * `shows` values.
 */
const webPage = { url: '/web/project', title: '项目介绍' }

/**
 * The two index entries without `shows` and the web view with hideNav: 1 state no expected text.
 * The web view without any query covers the message for an empty address.
 */
export default {
  'pages/index/index': { as: 'nobody' },
  'qv-base/pages/login/smsLogin': [
    { as: 'nobody', shows: '获取验证码' },
    { query: { changeCount: 1, phone }, shows: '获取验证码' },
  ],
  'qv-base/pages/login/accLogin': { as: 'nobody', shows: '忘记密码' },
  'qv-base/pages/login/revampAcc': { as: 'nobody', shows: '重置密码' },
  'qv-base/pages/login/forceResetPwd': { query: { phone }, as: 'nobody', shows: '请设置新密码' },
  'qv-base/pages/noAuth/noAuth': [
    { query: { type: 2 }, as: 'nobody', shows: '您在租户下还没有角色' },
    { query: { type: 3 }, as: 'nobody', shows: '租户或账号已停用' },
  ],
  'pages/workbench/index': [{ shows: '常用' }, { as: 'manager', shows: '项目管理' }],
  'pages/estateSwitch/index': { shows: '云栖置业' },
  'pages/pin-top-config/index': { shows: '精选' },
  'qvapp-vzh/index/index': { as: 'manager' },
  'qv-base/pages/userInfo/index': { shows: '用户姓名' },
  'qv-base/pages/editPhone/index': { shows: '身份验证' },
  'qv-base/pages/editPhone/editPhone': { query: { token: 'sample' }, shows: '请输入新手机号并完成验证。' },
  'qv-base/pages/tenantInfo/index': { shows: '云栖置业集团有限公司' },
  'qv-base/pages/set/set': { shows: '添加账号' },
  'qv-base/pages/set/argments': { shows: '服务协议' },
  'qv-base/pages/set/logout': { shows: '注销帐号' },
  'qv-base/pages/webview/webview': [
    { query: webPage, shows: '项目介绍' },
    { query: { ...webPage, hideNav: 1 } },
    { shows: '页面地址为空' },
  ],
  'qv-base/pages/webview/direct-back': { query: webPage, shows: '项目介绍' },
  'qv-base/pages/webview/enIntroWebview': { query: webPage, shows: '项目介绍' },
} satisfies Tour
