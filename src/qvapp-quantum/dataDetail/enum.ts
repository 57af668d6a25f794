/** Labels, units and filter codes of the drill-down pages. The empty key stands for "all". */
type Table<T = string> = Readonly<Record<string, T>>

export interface Tab {
  id: string
  name: string
}

export const unitEnum: Table = {
  percent: '%',
  min: '分钟',
  hour: '小时',
  strip: '条',
  second: '次',
  score: '分',
}

export const visitTypeEnum: Table = {
  '': '全部到访客户',
  first: '首访',
  second: '复访',
  third_more: '三访及以上',
  special: '特殊到访',
}
/**
 * `special` has no codes, so looking it up gives undefined. `third_more` spans three codes.
 */
export const visitTypeCodesEnum: Table<string[]> = {
  '': ['1', '2', '3', '4', '5'],
  first: ['1'],
  second: ['2'],
  third_more: ['3', '4', '5'],
}
export const visitStageTabs: Tab[] = [
  { id: 'first', name: '首访' },
  { id: 'second', name: '复访' },
  { id: 'third_more', name: '三访+' },
]

export const followTypeEnum: Table = {
  '': '全部跟进客户',
  phone: '电话',
  chat: '聊天',
  sms: '短信',
  wxPhone: '微信电话',
  voice: '语音',
}
/**
 * `followCount` sends the values of this whole table when no single type is chosen, so a new entry
 * also widens that filter.
 */
export const followTypeCodeEnum: Table = { phone: '10', wxPhone: '11', chat: '13', sms: '15' }
/**
 * The empty label is falsy, which lets `selectedFilterTitle` fall through to the label of the
 * follow-up type. A visible text here would hide that label.
 */
export const wechatStatusTypeEnum: Table = { '': '', added: '已添加微信', notAdded: '未添加微信' }

export const qualityTypeEnum: Table = { service_score: '服务分', visit_timer: '均接待时长' }
export const displayTypeEnum: Table = { audio: '录音覆盖率', panke: '盘客表完善率' }
/**
 * Keyed by the label text, unit included: '30-60分钟' gives '2', while '30-60' finds nothing.
 */
export const receptionDurationEnum: Table = {
  '0-30分钟': '1',
  '30-60分钟': '2',
  '60-120分钟': '3',
  '120分钟以上': '4',
}

/**
 * Shares its keys with `useLabelTypeEnum`, which holds the labels for these units, so an entry
 * belongs in both.
 */
export const useTypeEnum: Table = {
  daily_time_avg: '分钟',
  customer_comment: '条',
  share_audio: '次',
  review_audio: '小时',
  audio_comment: '条',
  learning_times: '条',
}
export const useLabelTypeEnum: Table = {
  daily_time_avg: '日均使用',
  customer_comment: '客户点评',
  share_audio: '分享录音',
  review_audio: '复盘录音',
  audio_comment: '录音评论',
  learning_times: '学习次数',
}

export const dealTypeEnum: Table = { '': '全部成交', 1: '认筹', 2: '认购', 3: '签约' }
/**
 * Object keys are strings, so 2 and '2' both find ['2']. The empty key covers the three kinds
 * together.
 */
export const dealStatusCodesEnum: Table<string[]> = { '': ['1', '2', '3'], 1: ['1'], 2: ['2'], 3: ['3'] }

/**
 * Becomes `{ first: { title: '首访' }, … }`. Both rate tables spread it, so a change to
 * `visitStageTabs` reaches them too.
 */
const stageTitles = Object.fromEntries(visitStageTabs.map(({ id, name }) => [id, { title: name }]))
type RateTabs = Table<{ title: string; titleVisit?: string; titleCustomer?: string }>

/**
 * Only `all` has the two extra titles; a stage has just `title`, hence the optional fields in the
 * type.
 */
export const executionRateTabs: RateTabs = {
  all: { title: '执行率', titleVisit: '平均执行率', titleCustomer: '综合执行率' },
  ...stageTitles,
}
export const demandRateTabs: RateTabs = {
  all: { title: '挖需率', titleVisit: '平均挖需率', titleCustomer: '综合挖需率' },
  ...stageTitles,
}

export const effectiveDimensionEnum: Table = {
  all: '全部',
  effective: '有效',
  review: '待复核',
  invalid: '无效',
}

export const orderTabs: Tab[] = [
  { id: 'best', name: '最好' },
  { id: 'worst', name: '最差' },
]
