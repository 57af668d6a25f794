/*
 * Pairs the recording and shared summary pages with cases for a written, a failed and an absent
 * summary. Outside visitors enter as 'nobody' with a token from sampleShares instead of a
 * recording id.
 */
import type { Tour } from '../tour'
import { oddRecordings, sampleShares } from '../world/oddRecordings'

/**
 * `more` is spread last so that it can replace the defaults, as the sales review does with
 * sourceType 7.
 */
const recording = (id: string, more: Record<string, unknown> = {}) => ({
  id,
  sourceTypeId: id,
  sourceType: 1,
  ...more,
})
/** A summary's id holds the numbers of its recording and of its template. */
const written = '420100001201'
/**
 * Built the same way: 11 from recording 701000011, then 04 for the template.
 */
const failed = '420100001104'
const { passage, summaries } = sampleShares

/**
 * The share page takes several summary ids joined by a comma; these two differ only in the
 * template number, 01 and 02.
 */
export default {
  'pages/voice-detail/index': [
    { query: recording('701000012', { summaryId: written }), shows: '一句话结论' },
    { query: recording('701000011', { summaryId: failed }), shows: '总结没有生成' },
    // Nobody has run a template on it.
    {
      query: recording(oddRecordings.salesReview.id, { sourceType: 7, summaryId: 'none' }),
      shows: '选择模板生成',
    },
    {
      query: { type: 'outside', token: passage.token, shareSummaryId: written },
      as: 'nobody',
      shows: '一句话结论',
    },
  ],
  'qvapp-aicard/summary-share/index': {
    query: { token: summaries.token, summaryId: `${written},420100001202` },
    as: 'nobody',
    shows: '核心需求',
  },
} satisfies Tour
