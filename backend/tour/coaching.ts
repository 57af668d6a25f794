/*
 * Lists visits to the coaching pages: golden scripts, sales rhetoric, shared recordings,
 * approvals, essays and the AI coach. Two ids come from the sample data and the others are written
 * out. Refusals and missing records stand beside the normal cases, so an approval is opened both
 * by the manager and by somebody who is not its approver.
 */
import type { Tour } from '../tour'
import { sampleShares } from '../world/oddRecordings'
import { rhetorics } from '../world/rhetorics'

/**
 * Takes the first rhetoric, and the expected titles and sections below belong to that entry, so
 * putting another one first would break those visits. An empty list would throw here while the
 * module loads.
 */
const { id } = rhetorics[0]
const as = 'manager'
/**
 * The constant bears the name of the query key, so the browse list visit can pass it in shorthand.
 */
const caseShareRecordId = sampleShares.passage.id

/**
 * Leaving out `id` is a case of its own: the export page must then report wrong parameters,
 * whereas `id: 'gone'` on the details page must report a missing rhetoric. The practice visit
 * names no text.
 */
export default {
  'qvapp-aicard/goldenScript/manager-golden-script': [
    { as, shows: '客户原声' },
    { shows: '区位配套' },
    { as: '13800000035', shows: '叶知秋' },
  ],
  'qvapp-aicard/goldenScript/golden-filter-page': [
    { as, query: { sourceType: 1 }, shows: '经理推荐' },
    { query: { sourceType: 3 }, shows: '客户原声' },
  ],
  'qvapp-aicard/goldenScript/golden-recycling-page': { as, shows: '客户原声' },
  'qvapp-aicard/goldenScript/golden-custom-page': { as, shows: '好楼层不等人' },
  'qvapp-aicard/goldenScript/golden-source-set': { as, query: { sourceConfigId: '491101' }, shows: '秦悦' },
  'qvapp-aicard/marketing/list': { shows: '价格谈判说辞' },
  'qvapp-aicard/marketing/cuslist': { shows: '方小满' },
  'qvapp-aicard/marketing/analysis': { as, query: { id }, shows: '首访标准说辞' },
  'qvapp-aicard/marketing/details': [
    { query: { id }, shows: '地铁与通勤' },
    { as: 'nobody', query: { id, type: 'outside', userId: '9001' }, shows: '地铁与通勤' },
    { query: { id: 'gone' }, shows: '说辞不存在' },
  ],
  'qvapp-aicard/exportMarketing/index': [
    { query: { id, tags: '1,2' }, shows: '地铁与通勤' },
    { shows: '参数不正确' },
  ],
  'qvapp-aicard/voiceShareList/index': { shows: '沈岚的分享' },
  'qvapp-aicard/voiceShareList/details': { shows: '参数不正确' },
  'qvapp-aicard/browseList/index': { query: { caseShareRecordId }, shows: '外部访客' },
  'qvapp-aicard/messagepage/templateApprove': [
    { as, query: { id: '475001' }, shows: '唐澈的销讲模型审批申请' },
    { as, query: { id: '475002' }, shows: '已驳回' },
    { query: { id: '475001' }, shows: '您不是该审批的审批人' },
  ],
  'qvapp-aicard/essay/essayList': { shows: '地铁距离' },
  'qvapp-aicard/essay/essayStudy': { query: { essayId: '495001', studyStatus: 0 }, shows: '区位交通' },
  'qvapp-aicard/essay/myEssay': { shows: '云栖雅苑销讲' },
  'qvapp-aicard/essay/inputEssay': { shows: '地铁距离' },
  'pages/ai-coach/index': { shows: '价格异议应对' },
  'pages/ai-coach/detail': {
    query: { id: '498001', taskId: '498101', scriptRecordId: '498201' },
    shows: '还可以讲到',
  },
  'pages/ai-coach/practice': { query: { id: '498001' } },
  'qvapp-learning/index/index': { shows: '该功能暂未开放' },
} satisfies Tour
