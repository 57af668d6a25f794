/*
 * Runs the edit check on templates, a reminder rule and a data board method, as a manager. The two
 * template forms have a step between the text and the save: 下一步 is tapped first, then 发布 sends the
 * request.
 */
import { describeEditForms } from './forms'

const general = '/template-center/api/template/general/detail?templateId=410023'
/**
 * The rule is asked for by its template's id. `valueOf` then looks for `llm` at whatever depth it
 * lies, and takes the first value it finds.
 */
const rules = '/template-center/api/template/alert/config/list?templateId=410011'

describeEditForms('manager', [
  {
    name: 'general template',
    route: '/pages/template/edit?id=410023&type=general&isCanSupport=true',
    field: '模板描述',
    confirm: '下一步',
    save: '发布',
    request: '/general/publish',
    record: general,
    at: 'content',
    changes: ['version'],
  },
  {
    name: 'draft of a custom template',
    route: '/pages/template/edit?id=410006&isCanSupport=true',
    field: '模板描述',
    confirm: '下一步',
    save: '发布',
    request: '/custom/publish',
    record: '/template-center/api/template/custom/detail?templateId=410006',
    at: 'content',
    changes: ['version', 'draftStatus', 'latestDraftDetail'],
  },
  {
    name: 'reminder rule of a template',
    route: '/pages/template/urge-reminder?id=410011&level2Type=real-file-summary',
    field: '提醒条件',
    isRequired: true,
    request: '/alert/config/',
    record: rules,
    at: 'llm',
  },
  {
    name: 'method of the data board',
    route: '/qvapp-quantum/dataMethod/myMethod?isAdd=0&id=5501',
    // The name is edited in a popup, whose 确定 hands it to the page before 保存 is tapped.
    open: phone => phone.top.getByRole('button', { name: /^方法名称/ }).tap(),
    field: '方法名称',
    text: '晨会',
    isRequired: true,
    confirm: '确定',
    request: '/quantum/card/template/save',
    record: '/quantum/card/template/5501',
    at: 'templateName',
    changes: ['updateTime'],
  },
])
