/*
 * Pairs the recording centre, note, binding and recording detail pages with accounts, queries and
 * expected texts. Most queries that need a recording share `id`, so the pages are checked against
 * the same visit. Missing recordings and outdated share tokens have cases of their own.
 */
import type { Tour } from '../tour'
import { dayAt } from '../world/time'

/** A visit of 林晓, and a recording that has no visit yet. */
const id = '701000012'
/**
 * Only the bind page uses it. With no customer to name yet, that case expects a date instead.
 */
const unbound = '795000002'

/**
 * The customer-list entry is built by map and becomes two cases, type 'bind' and type 'visiting',
 * with the same customer and text. The expected date on the bind page is worked out relative to
 * today, and slice(0, 10) keeps the date part without the 16:20. In edit-book the passage runs
 * from 0 to 30_000 milliseconds, hence 00:00:30.
 */
export default {
  'qvapp-aicard/recordingCenter/index': [{ shows: '优秀接待案例' }, { as: 'manager', shows: '文本转写成功' }],
  'qvapp-aicard/recordingCenter/folders': [
    { shows: '复盘与培训' },
    { as: 'manager', shows: '暂无自定义文件夹' },
  ],
  'qvapp-aicard/recordingCenter/filter': {
    query: { filters: { transcriptionStatus: 'FAILED' } },
    shows: '文本转写失败',
  },
  'qvapp-aicard/saleNote/index': [
    // Other tests add recordings meanwhile, which stand above the sample ones.
    { shows: '条录音' },
    { as: 'manager', query: { targetUserId: 9013, targetUserName: '方小满' }, shows: '的接待' },
  ],
  'qvapp-aicard/saleNote/filter': { shows: '分析完成' },
  'qvapp-aicard/saleNote/recycle': { shows: '许诺的客户笔记' },
  'qvapp-aicard/saleNote/uploading': [{ shows: '（预估）' }, { as: 'manager', shows: '录音已全部上传' }],
  'qvapp-aicard/customer-list/index': ['bind', 'visiting'].map(type => ({
    query: { type, cusId: '20100001' },
    shows: '林晓',
  })),
  'pages/bind/index': [
    { query: { audioId: id }, shows: '林晓' },
    { query: { audioId: unbound }, shows: dayAt(-1, '16:20').slice(0, 10) },
  ],
  'qvapp-aicard/resouce/index': { shows: '主销：许诺' },
  'qvapp-aicard/resouce/detail': { query: { id }, shows: '林晓' },
  'qvapp-aicard/resouce/detail-base': [
    { query: { id, onSearchKey: '采光' }, shows: '客户0' },
    { query: { id: 'gone' }, shows: '录音不存在或已删除' },
  ],
  'qvapp-aicard/resouce/out-voice': [
    { as: 'nobody', query: { id: '780000001', token: 'sample-passage' }, shows: '三房采光怎么讲' },
    { as: 'nobody', query: { id: '780000001', token: 'old' }, shows: '链接已失效' },
  ],
  'qvapp-aicard/resouce/edit-book': {
    query: { audioId: id, rhetoricBeginTime: 0, rhetoricEndTime: 30_000 },
    shows: '00:00:30',
  },
  'qvapp-aicard/robot/index': { query: { id }, shows: '客户有哪些顾虑' },
  'qvapp-aicard/robot/proindex': { shows: '最近哪个团队工牌使用得好？' },
} satisfies Tour
