/*
 * Lists visits to the older customer detail page, the recordings of a visit, and the consultation
 * pages.
 */
import type { Tour } from '../tour'

/**
 * One visit for five consultation pages, which must all say that the feature is not open yet. When
 * one of them opens, it needs a visit of its own.
 */
const consultation = { query: { customerId: '20200001', source: 'customer' }, shows: '该功能暂未开放' }

/**
 * Both recording pages are also opened without a query and must then say that there is no
 * recording.
 */
export default {
  'qvapp-customer/detail/index-old': [
    { query: { id: '10100001' }, shows: '最近一次沟通' },
    { query: { id: '10100002' }, shows: '已上传：' },
    { query: { id: '10199999' }, shows: '客户不存在或已被删除' },
  ],
  'qvapp-lunex-card/pages/audio-detail/index': [
    { query: { visitId: '611000011', source: 'customer' }, shows: '叶蓁' },
    { shows: '暂无录音数据' },
  ],
  'qvapp-lunex-card/pages/visitor-detail/recording/index': [
    { query: { visitId: '611000011', visitTime: '2025-03-01 10:00:00', source: 'customer' }, shows: '录音1' },
    { shows: '暂无录音数据' },
  ],
  'qvapp-lunex-card/pages/consultation/evaluation/index': consultation,
  'qvapp-lunex-card/pages/consultation/quality/index': consultation,
  'qvapp-lunex-card/pages/consultation/focus/index': consultation,
  'qvapp-lunex-card/pages/consultation/plan/detail': consultation,
  'qvapp-lunex-card/pages/consultation/deal-analysis/index': consultation,
} satisfies Tour
