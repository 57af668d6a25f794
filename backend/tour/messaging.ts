/*
 * Pairs the message, chat and address book pages with the query each is opened with and a text
 * expected on it. A page with one case holds a single object, while the chat page holds a list
 * with one entry per case.
 */
import type { Tour } from '../tour'

/**
 * The last chat case sends the four-letter string 'null' as chatId, not a null value, and expects
 * the text for a conversation that does not exist.
 */
export default {
  'pages/message/index': { shows: '工作助手' },
  'pages/messageChat/index': [
    { query: { type: 'GROUP', chatId: 'G1001' }, shows: '六号楼九楼先不要再推' },
    { query: { chatId: 'im_assistant' }, shows: '客户意向待确认' },
    { query: { type: 'C2C', chatId: 'im_9003' }, shows: '陈先生到前台了' },
    { query: { chatId: 'null' }, shows: '会话不存在' },
  ],
  'pages/messageChat/groupSetting': { query: { groupID: 'G1001' }, shows: '沈岚' },
  'pages/messageChat/searchUserList': { query: { groupID: 'G1001', memberCount: 5 }, shows: '沈岚' },
  'pages/addressBook/index': { shows: '江湾壹号' },
  'pages/addressBook/addressDetail': { query: { id: 'D1101' }, shows: '销售一组' },
  'pages/addressBook/userDetail': { query: { userId: '9002' }, shows: '138 0000 0002' },
} satisfies Tour
