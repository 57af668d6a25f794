/*
 * Lists visits to the follow-up pages, with refusals for the reception account.
 */
import type { Tour } from '../tour'

/**
 * Follow-up 795000005 is opened by two accounts, so the refusal depends on the account; without an
 * id the record must be reported missing.
 */
export default {
  'qvapp-follow/follow/follow': [{ shows: '已跟进' }, { as: 'reception', shows: '暂无权限' }],
  'qvapp-follow/filter/filter': { shows: '跟进方式' },
  'qvapp-follow/follow-details/follow-details': [
    { query: { lastFollowId: '795000005' }, shows: '夫妻已经商量过' },
    { query: { lastFollowId: '795000006' }, shows: '客户反馈' },
    { query: { lastFollowId: '795000005' }, as: 'reception', shows: '暂无权限' },
    { shows: '跟进记录不存在' },
  ],
  'qvapp-follow/model-execution/model-execution': {
    query: { followId: '795000005', dimensionId: '450001' },
    shows: '通勤时间',
  },
} satisfies Tour
