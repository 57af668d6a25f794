/*
 * Pairs the pages for token entry, WeCom sign-in, activities, voiceprints and portrait
 * authorisations with expected texts. Several pages are listed once per account or query, because
 * the text depends on who opens them or on the record the query names.
 */
import type { Tour } from '../tour'

/**
 * The mingyuanPortrait edit page has three cases: 9501 still offers deletion, 9502 is already
 * revoked, and a missing id gets its own message. The third-party page likewise separates an
 * absent access_token from one that has ended.
 */
export default {
  'pages/third/index': [
    { as: 'nobody', shows: '缺少 access_token 参数' },
    { query: { access_token: 'ended' }, as: 'nobody', shows: 'token失效' },
  ],
  'pages/wework-auth/index': { as: 'nobody', shows: '请在企业微信环境中打开' },
  'pages/activity/appIndex': { query: { pagePath: '/pages/workbench/index', hasOffPD: 0 }, shows: '跳过' },
  'pages/activity/goldStickers': [
    { shows: '奖励选择' },
    { as: 'manager', shows: '挑战进行中' },
    { as: 'reception', shows: '领取奖品' },
  ],
  'qv-base/pages/voiceprint/index': { shows: '还没有录制声纹' },
  'qv-base/pages/voiceprint/agreement': { shows: '声纹信息处理说明' },
  'qv-base/pages/voiceprint/record': { shows: '开始录制' },
  'qv-base/pages/voiceprint/task': [
    { as: 'reception', shows: '声纹生成失败' },
    { as: 'director', shows: '声纹更新中' },
  ],
  'qv-base/pages/voiceprint/detail': { as: 'manager', shows: '声纹已生效' },
  'qv-base/pages/mingyuanPortrait/index': [{ shows: '已撤销' }, { as: 'manager', shows: '还没有授权账号' }],
  'qv-base/pages/mingyuanPortrait/create': { shows: '对方项目名称' },
  'qv-base/pages/mingyuanPortrait/edit': [
    { query: { id: '9501' }, shows: '删除授权' },
    { query: { id: '9502' }, shows: '该授权已撤销' },
    { shows: '缺少授权标识，请返回重新进入' },
  ],
} satisfies Tour
