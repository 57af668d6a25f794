/*
 * Lists visits to a reception while it runs and after it has ended, and to the warnings raised
 * about receptions.
 */
import type { Tour } from '../tour'

/** Runs now, and one of last week that is over. */
const running = { visitId: '601000021', virtualId: '801000021', vorId: '10100002' }
/**
 * Its detail page must show the lost-deal notice instead of the live record.
 */
const over = { visitId: '601000011', virtualId: '801000011', vorId: '10100001' }
/**
 * The record list takes the visit id as `id`, not `visitId`, and no `vorId`.
 */
const steps = { id: running.visitId, virtualId: running.virtualId, sourceType: 4 }

/**
 * `id: '6'` comes after the spread and replaces the real id, which makes the record fail to load.
 */
export default {
  'pages/voice-detail/index': [
    { query: { sourceType: 4, ...running }, as: 'manager', shows: '实时记录' },
    { query: { sourceType: 4, ...over }, shows: '丢单提醒' },
    { query: { sourceType: 4, ...running }, as: 'reception', shows: '暂无权限查看该接待' },
    { query: { sourceType: 4, visitId: '6', virtualId: '8' }, as: 'manager', shows: '接待不存在或已删除' },
  ],
  'pages/voice-detail/record-list': [
    { query: { ...steps, audioId: '430100002102' }, as: 'manager', shows: '小区与交通' },
    { query: { ...steps, id: '6' }, as: 'manager', shows: '实时记录加载失败' },
  ],
  'pages/ai-receptionist/index': [{ as: 'manager', shows: '历史预警记录' }, { shows: '接待预警' }],
  'pages/ai-receptionist/history-records': { as: 'manager', shows: '许诺' },
} satisfies Tour
