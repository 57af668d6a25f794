/*
 * Lists visits to the consultant's digital card: viewing, editing, previewing, its visitors and
 * chats, and the material that can be sent from it.
 */
import type { Tour } from '../tour'

/**
 * Shared so that these pages open one card. Visits that need more spread it first, so the browse
 * list gets `cardId` plus a `groupType` that picks between visits and questions.
 */
const query = { cardId: '11019001' }

export default {
  'pages/selfCard/selfCard': [{ shows: '次查看' }, { as: 'newcomer', shows: '还没有客户来探望你' }],
  'pages/selfCardEdit/selfCardEdit': { query, shows: '林语湖景组团户型手册.pdf' },
  'pages/selfCardPreview/selfCardPreview': { query, shows: '区位与交通' },
  'pages/selfCardAppraiseList/selfCardAppraiseList': { query, shows: '讲解很清楚' },
  'pages/selfCardBrowseList/selfCardBrowseList': [
    { query: { ...query, groupType: 'TOTAL_VISIT' }, shows: '最近访问' },
    { query: { ...query, groupType: 'TOTAL_QA' }, shows: '条消息' },
  ],
  'pages/selfCardBrowseFilter/selfCardBrowseFilter': { shows: '看过/问过' },
  'pages/selfCardChat/selfCardChat': {
    query: { ...query, clientUserId: '50100001', customerName: '林晓', groupType: 'TOTAL_QA' },
    shows: '南北通透',
  },
  'pages/selfCardSendSelect/selfCardSendSelect': { query, shows: '林语湖景航拍.mp4' },
  'pages/selfCardSendAiSelect/selfCardSendAiSelect': { query, shows: 'AI分身问答数据范围' },
  'pages/selectKnowledge/selectKnowledge': { shows: '学区与配套说明.pdf' },
} satisfies Tour
