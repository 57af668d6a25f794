/*
 * Pairs the template pages with queries and expected texts, nearly all under the manager account.
 * The cases cover choosing, editing and checking a template, and the settings for its data source,
 * reminders and intent levels.
 */
import type { Tour } from '../tour'

/**
 * Named like the property so that entries can use the shorthand; the one entry without it opens
 * the template list from a recording.
 */
const as = 'manager'

/**
 * The source picker of the effect check is listed once per sceneCode, because each scene offers
 * another kind of source. The edit page covers an existing template, a new one from a photo and an
 * id that does not exist.
 */
export default {
  'pages/template/index': [
    { as, query: { isCenter: 1 }, shows: '成交阻力分析' },
    { query: { bizId: '701000012', bizType: 1, type: 2, source: 'voice' }, shows: '价格与付款' },
  ],
  'pages/template/edit': [
    { as, query: { id: '410023', type: 'general', isCanSupport: true }, shows: 'A、B、C、D' },
    { as, query: { source: 'photo' }, shows: '会议总结' },
    { as, query: { id: 'gone' }, shows: '模板不存在或已删除' },
  ],
  'pages/template/effect-check': [
    { as, query: { id: '410006', isCustom: true }, shows: '核心需求' },
    { as, query: { id: '410007', isCustom: true }, shows: '上次验证失败' },
  ],
  'pages/template/effect-check-source': [
    { as, query: { sceneCode: 'customer-overview' }, shows: '****' },
    { as, query: { sceneCode: 'note-summary' }, shows: '客户面谈' },
    { as, query: { sceneCode: 'follow-summary' }, shows: '许诺' },
    { as, query: { sceneCode: 'staff-comprehensive-summary' }, shows: '许诺' },
    { as, query: { sceneCode: 'meeting-summary' }, shows: '周会：林晓的下一步' },
  ],
  'pages/template/data-source': { as, query: { sceneCode: 'customer-overview' }, shows: '到访记录' },
  'pages/template/urge-reminder': {
    as,
    query: { id: '410011', level2Type: 'real-file-summary' },
    shows: '销售经理',
  },
  'pages/template/intent-level-config': { as, shows: '最多配置到G级' },
} satisfies Tour
