/*
 * Lists the page visits for the assistants and the reports, with the account, query and expected
 * text of each.
 */
import type { Tour } from '../tour'

/**
 * Named after the field of a visit, so the shorthand fills it in.
 */
const as = 'manager'
const detail = {
  entry_mode: 'manager_employee_detail',
  targetUserId: '9001',
  targetUserName: '许诺',
  targetTeamName: '销售一组',
}

/**
 * The first page is opened four times, since its text depends on the role and the entry mode: a
 * consultant who enters as manager_standalone gets the notice that it is for managers.
 */
export default {
  'qvapp-new-agent/employee-assistant/index': [
    { shows: '复盘我近30天的表现' },
    { as, shows: '销售二组' },
    { as, query: detail, shows: '许诺近期表现如何' },
    { query: { entry_mode: 'manager_standalone' }, shows: '团队分析仅对管理者开放' },
  ],
  'qvapp-new-agent/customer-assistant/index': { query: { vorId: '10100001' }, shows: '林晓' },
  'qvapp-report/report/index': { as, shows: '持销期分析报告' },
  'qvapp-report/report/detail': [
    { as, query: { mode: 'static', id: '560013' }, shows: '接待概况' },
    {
      as,
      query: { mode: 'stream', threadId: 'thread_560012', estate: '云栖雅苑', stageLabel: '持销期' },
      shows: '共 4 项',
    },
  ],
  'qvapp-report/report/audio-player': {
    query: { title: '十月客户接待分析解读' },
    shows: '十月客户接待分析解读',
  },
} satisfies Tour
