/*
 * Lists the page visits for the project assistant, the resource library and the note writer, each
 * with a text that shows the page has its content.
 */
import type { Tour } from '../tour'

/**
 * Visits without an account run as the consultant; only the robot page names another. The ids in
 * the queries have to exist in the sample data, and pages with two visits cover different cases,
 * such as a folder with files and one without.
 */
export default {
  'qvapp-resources/ai/robot': {
    as: 'director',
    query: { module: 'resource' },
    shows: '户型、价格和配套都可以问我',
  },
  'qvapp-resources/ai/agent': { shows: '哪些客户值得优先跟进？' },
  'qvapp-resources/ai/aiList': { shows: '来自：项目知识库' },
  'qvapp-resources/ai/dalkList': [
    { query: { module: 'resource' }, shows: '付款政策有哪些？' },
    { query: { module: 'customer' }, shows: '暂无历史会话' },
  ],
  'qvapp-resources/ai/voice': { query: { biz_id: '701000011', type: 1 }, shows: '客户有哪些顾虑？' },
  'qvapp-resources/resources/index': { shows: '户型资料' },
  'qvapp-resources/resources/projectLib': [
    { query: { dirId: '5102' }, shows: '学区与配套说明.pdf' },
    { query: { dirId: '5144' }, shows: '还没有上传文件哦' },
  ],
  'qvapp-resources/resources/previewMedia': [
    { query: { id: '5113', name: '林语湖景航拍.mp4', type: 'video' }, shows: '林语湖景航拍.mp4' },
    { query: { id: '5131', name: '项目讲解录音.mp3', type: 'audio' }, shows: '项目讲解录音.mp3' },
  ],
  'qvapp-resources/shares/files': { query: { id: '5801' }, shows: '销售政策' },
  'qvapp-xhs/general/index': { shows: '户型解析' },
  'qvapp-xhs/general/generate-result': { query: { contentType: '户型解析' }, shows: '三开间朝南' },
  'qvapp-xhs/general/record-list': { shows: '已发布至小红书' },
} satisfies Tour
