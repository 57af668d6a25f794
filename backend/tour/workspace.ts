/*
 * Pairs the pages of the assistant workspace with queries and expected texts, covering
 * conversations, files, scheduled tasks and message channels. An unknown conversation id expects a
 * new conversation, not an error.
 */
import type { Tour } from '../tour'

/**
 * The weekly task expects a plain time, while the workday task expects its cron expression: minute
 * 0, hour 9, Monday to Friday.
 */
export default {
  'qvapp-vor-claw/index/index': [
    { shows: '3,860' },
    { query: { conversationId: 'conv_review', title: '本周客户盘点' }, shows: '跟进风险预警' },
    { query: { conversationId: 'conv_legacy', title: '上月客户意向回顾' }, shows: '意向等级分布' },
    { query: { conversationId: 'gone' }, shows: '新建对话' },
  ],
  'qvapp-vor-claw/history/index': { query: { conversationId: 'conv_review' }, shows: '本周客户盘点' },
  'qvapp-vor-claw/file/index': { shows: '高意向客户名单.csv' },
  'qvapp-vor-claw/schedule/index': { shows: '每天 08:30' },
  'qvapp-vor-claw/task/edit': [
    { query: { taskId: 'task_weekly' }, shows: '18:00' },
    { query: { taskId: 'task_workdays' }, shows: '0 9 * * 1-5' },
  ],
  'qvapp-vor-claw/channel-session/index': { shows: '今天先跟进哪些客户？' },
  'qvapp-vor-claw/channel-settings/index': [
    { shows: '微信已激活' },
    { query: { type: 'wecom' }, shows: '企业微信渠道暂不可用' },
    { query: { type: 'feishu' }, shows: '使用飞书扫码绑定' },
  ],
} satisfies Tour
