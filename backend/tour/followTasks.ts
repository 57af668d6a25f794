/*
 * Lists visits to the follow-up tasks and to the text message pages that go with them. The task
 * pages are opened mostly as manager, and one visit without `as` checks that managing tasks is
 * refused.
 */
import type { Tour } from '../tour'

/**
 * Prefix of the message pages; its last part repeats the folder name, so `index` ends up at
 * `super-info/super-info/index`.
 */
const messages = 'qvapp-super-info/super-info'

/**
 * Task 110199 must have results to show and 110197 none yet, so the second covers the empty state.
 * The interception detail is opened with `type` 1 and 2, each with its own text.
 */
export default {
  'qvapp-follow/task/index': [
    { as: 'manager', shows: '高意向客户开盘邀约' },
    { query: { tab: 'project', status: 'pending' }, shows: '去跟进' },
    { query: { status: 'completed' }, shows: '已完成' },
  ],
  'qvapp-follow/task/my-filter': { shows: '关键词' },
  'qvapp-follow/task/project-filter': { as: 'manager', shows: '自动任务' },
  'qvapp-follow/task/create': { as: 'manager', shows: '可生成任务' },
  'qvapp-follow/task/detail': [
    { as: 'manager', query: { taskId: '110199' }, shows: '近期到访客户每周回访' },
    { as: 'manager', query: { taskId: '110197' }, shows: '任务执行后会显示在这里' },
    { query: { taskId: '110199' }, shows: '暂无跟进任务管理权限' },
  ],
  [`${messages}/index`]: { as: 'manager', shows: '留资客户' },
  [`${messages}/pricing`]: { shows: '按发送成功条数计费' },
  [`${messages}/follow-up-rules`]: { as: 'manager', shows: '首访、复访' },
  [`${messages}/follow-up-detail`]: { as: 'manager', shows: '发送成功' },
  [`${messages}/interception-task-management`]: { as: 'manager', shows: '滨江云著' },
  [`${messages}/interception-detail`]: [
    { as: 'manager', query: { type: 1 }, shows: '滨江云著' },
    { as: 'manager', query: { type: 2 }, shows: '获取' },
  ],
  [`${messages}/preview`]: {
    query: { contentId: '36001', vorId: '10100007', todoId: '31006' },
    shows: '立即发送短信',
  },
} satisfies Tour
