/*
 * Runs the shared edit check on three forms that a consultant fills in about their own tasks,
 * years of work and CRM account. Two of the fields are required, so only the years of work are
 * also saved empty.
 */
import { describeEditForms } from './forms'

describeEditForms('consultant', [
  {
    name: 'scheduled task of the assistant',
    route: '/qvapp-vor-claw/task/edit?taskId=task_workdays',
    field: '任务描述',
    isRequired: true,
    request: '/schedule-tasks/task_workdays',
    record: '/vorclaw/app/v2/schedule-tasks/task_workdays',
    at: 'Instruction',
  },
  {
    name: 'years of work',
    route: '/qv-base/pages/userInfo/index',
    // The field isn't on the page itself until this tap, and each save visits the page and taps
    // again.
    open: phone => phone.top.getByRole('button', { name: '工作年限' }).tap(),
    field: '修改工作年限',
    text: '17',
    request: '/edit:workYear',
    changes: ['serverTime'],
    record: '/saas/v2/user/info',
    at: 'workYears',
  },
  {
    name: 'account of the outside CRM',
    route: '/qv-base/pages/mingyuanPortrait/edit?id=9501',
    open: phone => phone.top.getByRole('checkbox', { name: /^我已阅读并同意/ }).tap(),
    field: '对方项目名称',
    isRequired: true,
    request: '/authorizations/9501',
    record: '/ai-voice/app/mingyuan-portrait/authorizations/9501',
    at: 'externalProjectName',
    changes: ['version'],
  },
])
