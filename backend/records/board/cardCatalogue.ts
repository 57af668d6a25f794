/**
 * Defines the statistics cards and their default settings, and picks which of them the featured
 * method shows. The small constants are shared pieces of those settings; the card list combines
 * them, and the catalogue turns each entry into a record with an id and its settings as JSON text.
 * The featured groups refer to cards by type only, so a type must be spelled the same in both
 * places, "receiption_time" included. Projects whose id starts with "12" get the "lunex" set of
 * groups, others the general one. These ordinals are the stage names that the visit rows use,
 * where "third_more" covers the third visit and later ones.
 */
const ordinals = ['first', 'second', 'third_more']
/**
 * Shared by the three cards on speech and communication. The "sales_speech" card spreads it to add
 * showDimension, so a change here reaches all three.
 */
const model = { dimension: 'visit', rule: 'main_sale', visitTypes: ordinals, label: 'variance' }
/**
 * Both the "usage" and the "beta_usage" card take this list, so a new indicator appears in the
 * defaults of both.
 */
const saleIndicators = ['daily_time_avg', 'review_audio', 'learning_times']
/**
 * Lengths in minutes. inInterval includes the start and excludes the end, so a reception of
 * exactly 30 minutes falls into the second interval and none is counted twice. Keep each end equal
 * to the next start, or lengths between them drop out.
 */
const intervals = [
  [0, 30],
  [30, 60],
  [60, 120],
  [120, 1000],
].map(([start, end]) => ({ start, end }))

/** Every card that a template can hold, with its default settings. Its place gives its id: add new ones at the end. */
const cards: [type: string, name: string, config?: object][] = [
  ['visit', '到访客户', { dimension: 'visit_times', visitTypes: [...ordinals, 'special'] }],
  ['deal', '成交客户', { dealStatus: [1, 2, 3] }],
  ['intent', '客户意向', { dimension: 'review', intentLevels: [...'ABCD'] }],
  ['follow', '客户跟进', { dimension: 'follow_times' }],
  ['focus', '客户抗性点', { limit: '3' }],
  ['portrait_insight', '客群画像'],
  ['receiption_time', '接待时长', { dimension: 'visit', visitType: 'all', rule: 'main_sale', intervals }],
  [
    'work_performance',
    '工作表现',
    { dimension: 'best', indicators: ['audio', 'panke'], limit: '3', rules: ['main_sale', 'belong_sale'] },
  ],
  [
    'work_quality',
    '工作质量',
    {
      dimension: 'best',
      indicators: ['service_score', 'visit_timer'],
      statDimension: 'visit',
      limit: '3',
      rule: 'main_sale',
    },
  ],
  [
    'usage',
    '使用数据',
    {
      dimension: 'sale',
      saleIndicators,
      manageIndicators: [
        'daily_time_avg',
        'review_audio',
        'share_audio',
        'customer_comment',
        'audio_comment',
      ],
    },
  ],
  ['vorclaw_usage', 'VorClaw使用'],
  ['sales_speech', '销讲执行', { ...model, showDimension: 'all' }],
  ['demand_speech', '挖需执行', model],
  ['communication_performance', '沟通表现', model],
  ['selling_point', '项目卖点', { dimension: 'best', limit: '3' }],
  ['demand', '客户需求', { dimension: 'best', limit: '3' }],
  ['sales_hot_word', '销售热词', { limit: '6' }],
  ['sales_speech_stat', '说辞统计'],
  ['risk_warning', '风控预警', { limit: '3', dimensionList: ['all', 'effective', 'review', 'invalid'] }],
  ['special_visit', '特殊来访', { limit: '3', dimension: 'effective' }],
  ['lunex_visit', '到诊客户', { dimension: 'customer_num', visitTypes: ['first', 'second'] }],
  ['lunex_deal', '到诊成交'],
  ['lunex_focus', '客户关注点'],
  ['lunex_untraded', '未成交原因'],
  ['lunex_recording', '录音执行'],
  ['lunex_panke', '盘客执行'],
  ['lunex_plan', '方案执行'],
  ['golden_usage', '金句使用'],
  ['lunex_risk', '风险触发'],
  ['lunex_special', '特殊接诊'],
  ['beta_usage', '销售使用', { saleIndicators }],
  ['channel_return', '渠道投产'],
]

/**
 * Ids count up from 5401, so "visit" is 5401 and "deal" 5402. A card without settings gets "{}",
 * which still parses as JSON. "channel_return" is marked as not in use but keeps its entry and its
 * id.
 */
export const cardCatalogue = cards.map(([type, name, config = {}], index) => ({
  cardInfoId: String(5401 + index),
  type,
  name,
  config: JSON.stringify(config),
  hasUse: type !== 'channel_return',
}))

/** The featured method's groups, with the types of their cards. */
export const featuredGroups = (estateId: string): Record<string, string[]> =>
  estateId.startsWith('12')
    ? {
        经营: ['lunex_visit', 'lunex_deal'],
        客户: ['lunex_focus', 'lunex_untraded'],
        执行: ['lunex_recording', 'lunex_panke', 'lunex_plan', 'golden_usage', 'vorclaw_usage'],
        风控: ['lunex_risk', 'lunex_special'],
      }
    : {
        业务: ['visit', 'deal', 'follow'],
        客户: ['intent', 'focus', 'portrait_insight'],
        团队: ['work_performance', 'work_quality', 'receiption_time', 'usage', 'vorclaw_usage'],
        销讲: [
          'sales_speech',
          'demand_speech',
          'communication_performance',
          'selling_point',
          'demand',
          'sales_hot_word',
          'sales_speech_stat',
        ],
        风控: ['risk_warning', 'special_visit'],
      }
