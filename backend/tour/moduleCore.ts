/*
 * Pairs the pages of the vorenza module with accounts, queries and expected texts. Most keys are
 * built from `pages` when the module loads, and the accounts come from moduleAccounts. A page that
 * differs by role, such as mine/index, has one entry per account, while the login, code and
 * password reset pages are entered as 'nobody'.
 */
import { moduleAccounts, type Tour } from '../tour'

/**
 * consultant is more than an account here: two queries also send it as `phone`. The sendCode case
 * expects 138 0000 0032 for it, so changing that account means changing this text too.
 */
const { consultant, manager, desk, teamLeader, admin, channelAgent, twoRoles } = moduleAccounts
/**
 * Has no leading slash because the page keys have none. The redirect in the basePage case adds
 * one, giving /vorenza/qv-base/pages/mine/quickPhrase.
 */
const pages = 'vorenza/qv-base/pages'

/**
 * The first basePage case redirects to the quick phrase page, which is why both expect 贷款测算. An
 * entry without `shows`, such as mine/myTraining, names no text to look for. `satisfies` checks
 * the shape against Tour without widening the type of the object.
 */
export default {
  'vorenza/basePage/index': [
    {
      as: consultant,
      query: {
        sourceType: 'tabbar',
        tenantId: '11',
        estateId: '1102',
        phone: consultant,
        redirect: `/${pages}/mine/quickPhrase`,
      },
      shows: '贷款测算',
    },
    { query: { sourceType: 'expired' }, shows: '当前账号暂无权限' },
  ],
  [`${pages}/login/index`]: { as: 'nobody', shows: '验证码登录' },
  [`${pages}/sendCode/index`]: [
    { as: 'nobody', query: { phone: consultant }, shows: '138 0000 0032' },
    { as: 'nobody', shows: '获取验证码' },
  ],
  [`${pages}/resetPwd/index`]: { as: 'nobody', shows: '必包含数字' },
  [`${pages}/resetPwd/setResetPwd`]: { as: 'nobody', shows: '获取验证码' },
  [`${pages}/noAuth/index`]: { as: 'nobody', shows: '暂无登录权限' },
  [`${pages}/bindAccount/index`]: [
    { as: 'nobody', query: { action: 'bind' }, shows: '许诺' },
    { as: 'nobody', query: { action: 'relieve' }, shows: '解绑' },
  ],
  [`${pages}/estateChoose/index`]: { shows: '澜悦美学' },
  [`${pages}/estateChoose/switchRole`]: { as: twoRoles, query: { userId: '89018' }, shows: '团队经理' },
  [`${pages}/estateChoose/switchEstate`]: {
    query: { userId: '89001', rid: '5101', roleName: '置业顾问' },
    shows: '江湾壹号',
  },
  [`${pages}/mine/index`]: [
    { as: consultant, shows: '用心为您选好房' },
    { as: manager, shows: '傅闻舟' },
    { as: teamLeader, shows: '叶知秋' },
    { as: desk, shows: '案场助理' },
    { as: admin, shows: '纪同' },
    { as: channelAgent, shows: '招募下线' },
  ],
  [`${pages}/mine/mySet`]: { as: consultant, shows: '消息弹窗' },
  [`${pages}/mine/changePassword`]: { as: consultant, shows: '在此页面修改密码' },
  [`${pages}/mine/quickPhrase`]: { as: consultant, shows: '贷款测算' },
  [`${pages}/mine/myTraining`]: { as: consultant },
  [`${pages}/mine/problemFeedback`]: { as: consultant, shows: '1条回复' },
  [`${pages}/mine/addFeedback`]: [
    { as: consultant, query: { type: 'info', feedbackId: '9032-1' }, shows: '问题已在新版本修复' },
    { as: consultant, shows: '上传图片凭证' },
  ],
  [`${pages}/messageCenter/index`]: { as: consultant, shows: '项目动态' },
  [`${pages}/messageCenter/messageDetail/index`]: [
    { as: consultant, query: { type: 'system' }, shows: '已分配给你' },
    { as: manager, query: { type: 'project' }, shows: '成功认购' },
  ],
  [`${pages}/messageCenter/transactions/index-unocss`]: { as: manager, shows: '房号：' },
} satisfies Tour
