/*
 * Reads the recording assistant's launch query into one route object, and supplies the page name
 * and the opening questions. readRoute maps the type code once to the question type that thread
 * metadata, the store search and analytics then use. getAudioAssistantPageName expects this mapped
 * value, not the raw code.
 */
import { queryText, type Query } from '@/platform/pages'

export type RecordingAssistantRoute = ReturnType<typeof readRoute>

/** By the recording page's source type. A shared passage and a live reception are badge recordings too. */
const questionTypes = new Map<string, string | number>([
  ['', 'badge_recording'],
  ['1', 'badge_recording'],
  ['2', 'panke_recording'],
  ['3', 'badge_recording'],
  ['4', 'badge_recording'],
  ['5', 'follow_up_recording'],
  ['6', 'follow_up_chat_recording'],
  ['7', 'staff_voice_recording'],
  ['8', 8],
])

/**
 * A Map tells the number 8 from the string '8'; the string would find only the fallback name.
 */
const names = new Map<string | number, string>([
  ['badge_recording', '工牌录音小助理'],
  ['panke_recording', '盘客录音小助理'],
  ['follow_up_recording', '跟进录音小助理'],
  ['follow_up_chat_recording', '跟进沟通录音小助理'],
  ['staff_voice_recording', '盘销录音小助理'],
  [8, '录音中心小助理'],
])

export const getAudioAssistantPageName = (questionType: string | number) =>
  names.get(questionType) ?? '录音小助理'

export function readRoute(query: Query) {
  const read = (key: string, alternative: string) =>
    (queryText(query, key) || queryText(query, alternative)).trim()
  // An empty type finds the '' entry; a code outside the table is kept as it is.
  const type = queryText(query, 'type')
  return {
    bizId: read('biz_id', 'bizId'),
    userId: read('user_id', 'userId'),
    questionType: questionTypes.get(type) ?? type,
    contextId: read('context_id', 'contextId'),
    defaultQuestion: read('default_question', 'defaultQuestion'),
    businessScene: read('business_scene', 'businessScene'),
  }
}

/** The first three distinct questions: the opener's, then those of the service. */
export function recommendedQuestions(defaultQuestion: string, items: any[]) {
  const texts = items.map(item => {
    const { text, content, title, question, value } = item?.value ?? {}
    // The first non-empty string wins, so { value: { title: '乙' } } gives '乙'. An item without one
    // gives undefined, which is filtered out below.
    return [
      item,
      text,
      content,
      title,
      question,
      value,
      item?.value,
      item?.content,
      item?.title,
      item?.question,
      item?.data?.value,
    ].find(candidate => candidate && typeof candidate === 'string')
  })
  // A Set keeps the order of insertion, so the default question stays first. Duplicates go before
  // the cut, or a repeat would use up one of the three places.
  return [...new Set<string>([defaultQuestion, ...texts].filter(Boolean))].slice(0, 3)
}
