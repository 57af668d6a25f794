import type { Tour } from '../tour'

const phone = '13800000001'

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
} satisfies Tour
