/*
 * Pairs the recording detail page with one case per kind and state of recording, and the shared
 * summary page with its failures. Ids, tokens and the passage remark come from oddRecordings and
 * sampleShares, so they follow the sample data. Both page keys also appear in summaries.ts, so
 * spreading the tours into one object would keep only one of the lists.
 */
import type { Tour } from '../tour'
import { oddRecordings, sampleShares } from '../world/oddRecordings'

const visit = { id: '701000012', sourceType: 1, sourceTypeId: '701000012' }
/**
 * The default { sourceType: 1 } is replaced as a whole, not merged, so a call that passes `more`
 * has to give its own sourceType.
 */
const odd = (name: keyof typeof oddRecordings, more: Record<string, unknown> = { sourceType: 1 }) => ({
  id: oddRecordings[name].id,
  sourceTypeId: oddRecordings[name].id,
  ...more,
})
const { passage, summaries } = sampleShares

/**
 * The second case sends two recording ids joined by a comma while sourceTypeId stays the single
 * visit. The last one opens that same visit as 'reception' and expects the refusal, so the text
 * depends on the account and not on the recording.
 */
export default {
  'pages/voice-detail/index': [
    { query: visit, shows: '林晓的接待' },
    {
      query: { ...visit, id: '701000011,701000012', startTime: 60_000 },
      as: 'manager',
      shows: '林晓的接待',
    },
    { query: odd('failed'), shows: '文本转写失败' },
    { query: odd('soundless'), shows: '暂无录音文件' },
    { query: odd('recycled'), shows: '该录音已被删除' },
    { query: odd('review', { sourceType: 2 }), shows: '周宁的盘客' },
    { query: odd('call', { sourceType: 5, sourceFollowType: 0 }), shows: '林晓的跟进' },
    { query: odd('messages', { sourceType: 6, sourceFollowType: 1 }), shows: '6条' },
    { query: odd('salesReview', { sourceType: 7 }), shows: '销售复盘' },
    { query: { id: passage.id, sourceTypeId: passage.id, sourceType: 3 }, shows: passage.remark },
    { query: { type: 'outside', token: passage.token, hasAll: false }, as: 'nobody', shows: 'App内查看' },
    { query: { type: 'outside', token: 'gone' }, as: 'nobody', shows: '链接已失效，请到系统中查看' },
    { query: { id: '7' }, shows: '录音不存在或已删除' },
    { query: visit, as: 'reception', shows: '暂无权限查看该录音' },
  ],
  'qvapp-aicard/summary-share/index': [
    { query: { token: summaries.token, summaryId: '1' }, as: 'nobody', shows: '林晓的接待' },
    { query: { token: 'gone' }, as: 'nobody', shows: '链接已失效，请重新获取分享链接' },
    { as: 'nobody', shows: '参数错误：缺少token' },
  ],
} satisfies Tour
