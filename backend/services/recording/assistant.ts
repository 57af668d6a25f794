/** The assistants answer from the recording's talk, the customer's profile and the project's visits. */
import type { RobotChatRecord } from '@/qvapp-aicard/robot/api'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import type { Recording } from '#backend/world/recordings'
import { type Talk, talks } from '#backend/world/talks'
import { day, msOf, stamp } from '#backend/world/time'
import { ownRecording } from './recordings'

const chats = keep('assistant chats', () => new Map<string, RobotChatRecord[]>())
/**
 * One chat per user and recording. The stored array itself is returned, so what the content route
 * pushes is there at the next call.
 */
function chatOf({ user }: Call, audioId: string) {
  const key = `${user.id} ${audioId}`
  return chats.get(key) ?? chats.set(key, []).get(key)!
}

const numbered = (lines: string[]) => lines.map((line, index) => `${index + 1}. ${line}`).join('\n')
/**
 * These keys are at once the suggested questions and the link to topics, which must use the same
 * texts for answerTo to find its function.
 */
const aboutTalk: Record<string, (talk: Talk) => string> = {
  总结这次接待: talk => talk.summary,
  客户有哪些需求: talk => numbered(talk.needs),
  客户有哪些顾虑: talk => numbered(talk.objections),
  下一步怎么跟进: talk => numbered(talk.next),
}
const profileCodes: Record<string, string> = {
  购房目的: 'purpose',
  购房预算: 'budget',
  家庭结构: 'family',
  现住地: 'live_area',
  工作地: 'work_area',
}
/**
 * Ids follow the position: 1 to 4 ask about the talk, 5 to 9 about the profile. Reordering either
 * table changes what an id means.
 */
const promptWords = [...Object.keys(aboutTalk), ...Object.keys(profileCodes)].map((alias, index) => ({
  promptId: index + 1,
  alias,
}))
/**
 * The first match wins, so a question with both 总结 and 需求 gets the summary.
 */
const topics = {
  总结这次接待: /总结|概括/,
  客户有哪些需求: /需求/,
  客户有哪些顾虑: /顾虑|抗性|担心/,
  下一步怎么跟进: /跟进|下一步/,
}

/** The sentences that share most pairs of characters with the question. */
function quote(recording: Recording, question: string) {
  // Pairs of neighbouring characters stand in for words: 有学校吗 gives 有学, 学校 and 校吗. A question of
  // one character has no pairs and finds nothing.
  const pairs = [...question].slice(1).map((letter, index) => question[index] + letter)
  // Equal scores keep the order of the talk, because the sort is stable.
  const found = world.recordings
    .lines(recording)
    .map(({ text }) => ({ text, score: pairs.filter(pair => text.includes(pair)).length }))
    .filter(({ score }) => score)
    .sort((a, b) => b.score - a.score)
  return found.length ? `录音中相关的内容：\n${numbered(found.slice(0, 2).map(({ text }) => text))}` : ''
}

function answerTo(recording: Recording, question: string) {
  if (!recording.talk || !world.recordings.lines(recording).length)
    return refuse('400', '录音尚未转写，暂时无法回答')
  const topic = Object.entries(topics).find(([, words]) => words.test(question))?.[0]
  const field = Object.keys(profileCodes).find(name => question.includes(name))
  // Stays empty if the question names no field or the profile has no value for it, and the answer
  // then falls back to the topic.
  const known = field && world.customers.find(recording.vorId)?.profile[profileCodes[field]]
  // A known profile value goes before a topic, and a topic before quoted sentences. A question on
  // 购房预算 and 顾虑 gives the budget if it is known, otherwise the objections.
  const answer = known
    ? `客户的${field}：${known}。`
    : topic
      ? aboutTalk[topic](talks.get(recording.talk))
      : quote(recording, question)
  // Also catches a topic whose list is empty, since numbered then returns an empty string.
  return answer || '这段录音里没有提到相关内容。'
}

function usageReport({ session }: Call, byTeam: boolean) {
  const visits = world.visits
    .ofEstate(session.estateId)
    .filter(visit => Date.now() - msOf(visit.startTime) < 30 * day)
  // Needs a list that is not empty, as it divides by the length; both the check below and the
  // filter on teams keep to that. Two recorded visits of three give 67.
  const rate = (list: typeof visits) =>
    Math.round((100 * list.filter(visit => visit.recordingIds.length).length) / list.length)
  if (!visits.length) return '近30天没有接待记录。'
  const teams = world.teams
    .map(({ id, name }) => ({
      name,
      visits: visits.filter(visit => world.people.find(visit.userId)?.teamId === id),
    }))
    .filter(team => team.visits.length)
    .sort((a, b) => rate(b.visits) - rate(a.visits))
  // Also used when a team report was asked for but no visit belongs to a team, so teams[0] exists
  // further down.
  if (!byTeam || !teams.length)
    return `近30天共接待 ${visits.length} 组客户，工牌录音覆盖率 ${rate(visits)}%。`
  const lines = teams.map(
    team => `${team.name}：接待 ${team.visits.length} 组，录音覆盖率 ${rate(team.visits)}%`,
  )
  return `近30天${teams[0].name}的工牌使用最好。\n${numbered(lines)}`
}

export default defineService({
  'GET /vorane-audio/panke/ai/chat/prompt-words': () => ({ promptWords }),
  'GET /vorane-audio/panke/ai/chat/list': call => chatOf(call, ownRecording(call, call.query.audioId).id),
  'POST /vorane-audio/panke/ai/chat/content': call => {
    const recording = ownRecording(call, call.body.audioId)
    const question =
      promptWords.find(({ promptId }) => promptId === call.body.promptId)?.alias ??
      String(call.body.prompt ?? '')
    const chat = chatOf(call, recording.id)
    // The array is built in full before the first push, so a refusal in answerTo leaves no
    // unanswered question in the chat. Direct 1 marks the question and 0 the answer.
    for (const [direct, content] of [
      [1, question],
      [0, answerTo(recording, question)],
    ] as const)
      chat.push({ chatRecordId: `${recording.id}-${chat.length + 1}`, direct, content, time: stamp(), up: 0 })
    return chat.slice(-2)
  },
  'POST /vorane-audio/panke/ai/chat/feedback': call => {
    const { chatRecordId, up } = call.body
    // The part before the hyphen is the recording's id, as put together in the content route. The
    // search covers the user's own chat only.
    const message = chatOf(call, String(chatRecordId).split('-')[0]).find(
      one => one.chatRecordId === chatRecordId,
    )
    ;(message ?? refuse('404', '消息不存在')).up = up
  },
  'POST /vorane-audio/panke/ai/report/chat': call =>
    usageReport(call, String(call.body.messages).includes('团队')),
})
