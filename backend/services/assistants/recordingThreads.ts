/*
 * Answers questions about a recording in threads that belong to one user. A thread carries
 * metadata that names the recording; search finds it again by that metadata, and a run uses it to
 * look up the talk the answer is drawn from. A run streams its thinking and then the answer, and
 * saves messages and title once both are out, so a run that breaks off leaves the thread as it
 * was.
 */
import { randomUUID } from 'node:crypto'
import type {
  AudioRunRequest,
  AudioThread,
  AudioThreadMessage,
  ThreadMetadata,
} from '../../../src/qvapp-resources/ai/recording/audioAgentApi'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { eventStream } from '#backend/server/streams'
import type { Talk } from '#backend/world/talks'
import { hour, stamp } from '#backend/world/time'

/**
 * owner and messages are added for use in here; summaryOf leaves them out of what the client gets.
 */
type Thread = Required<Omit<AudioThread, 'id' | 'created_at'>> & {
  owner: string
  messages: AudioThreadMessage[]
}

/** The newest first. */
const threads = keep('recording-threads', () => [] as Thread[])

const summaryOf = ({ thread_id, metadata, updated_at }: Thread) => ({ thread_id, metadata, updated_at })
/**
 * Another user's thread gives the same 404 as an unknown id.
 */
const requireThread = ({ params, user }: Call) =>
  threads.find(({ thread_id, owner }) => thread_id === params.threadId && owner === user.id) ??
  refuse('404', '会话不存在', { status: 404 })

function talkOf({ world }: Call, { biz_id, type }: ThreadMetadata): Talk | undefined {
  // Staff recordings all share one fixed talk, whatever their biz_id.
  if (type === 'staff_voice_recording') return world.talks.get('sales-session')
  // The biz_id may name a recording or a reception. A recording with that id wins; otherwise the
  // first recording of the visit is used.
  const visit = world.visits.byReception(biz_id)
  const name = (world.recordings.find(biz_id) ?? (visit && world.recordings.ofVisit(visit.id)[0]))?.talk
  return name ? world.talks.get(name) : undefined
}

function answerOf(question: string, talk?: Talk) {
  // Also reached when the recording exists but names no talk.
  if (!talk) return '这段录音还没有转写内容，转写完成后再来问我吧。'
  // An empty list joins to an empty string, which the fallback sentence replaces.
  const section = (title: string, points: string[]) =>
    `### ${title}\n${points.map(point => `- ${point}`).join('\n') || '录音里没有提到。'}`
  // The order decides when a question fits both patterns: "顾虑怎么跟进" gets the concerns, not the next
  // steps. A question that fits neither gets the summary with the needs.
  if (/顾虑|抗性|异议/.test(question)) return section('客户的顾虑', talk.objections)
  if (/下一步|跟进|建议/.test(question)) return section('下一步建议', talk.next)
  return `**录音概要**：${talk.summary}\n\n${section('客户需求', talk.needs)}`
}

/**
 * In the search, a missing limit returns every match, and missing metadata matches threads that
 * have neither biz_id nor type.
 */
export default defineService({
  'POST /audio-agent/threads/search': ({ body: { metadata = {}, limit }, user }) =>
    Response.json(
      threads
        .filter(
          thread =>
            thread.owner === user.id &&
            thread.metadata.biz_id === metadata.biz_id &&
            thread.metadata.type === metadata.type,
        )
        .slice(0, limit)
        .map(summaryOf),
    ),
  'POST /audio-agent/threads': ({ body, user }) => {
    // Put at the front, so threads[0] below is the new thread and searches list the latest created
    // first.
    threads.unshift({
      thread_id: randomUUID(),
      metadata: body.metadata ?? {},
      updated_at: stamp(),
      owner: user.id,
      messages: [],
    })
    return Response.json(summaryOf(threads[0]))
  },
  'GET /audio-agent/threads/:threadId/state': call =>
    Response.json({ values: { messages: requireThread(call).messages } }),
  'POST /audio-agent/store/items/search': () =>
    Response.json({
      items: ['总结这段录音的要点', '客户有哪些顾虑？', '下一步该怎么跟进？'].map(text => ({
        value: { text },
      })),
    }),

  /** A question with "断线" ends before its answer, and one with "超时" is never answered. */
  'POST /audio-agent/threads/:threadId/runs/stream': call => {
    const thread = requireThread(call)
    const { messages, user_id, biz_id, type: recordingType } = (call.body as AudioRunRequest).input
    const { metadata } = thread
    // All three values must agree with the thread, as the answer is drawn from the thread's
    // metadata and not from the request.
    if (user_id !== metadata.user_id || biz_id !== metadata.biz_id || recordingType !== metadata.type)
      refuse('422', '录音与会话不匹配', { status: 422 })
    const { content } = messages[0]
    // Just the first part of the first message is read as the question, though the whole content
    // is saved.
    const question = content[0].text
    const thinking = '先通读转写内容，找出和问题有关的对话。\n再按重要程度整理成要点。'
    const text = answerOf(question, talkOf(call, thread.metadata))
    return eventStream(async ({ send, type, wait }) => {
      // Returns a sender for one kind of event, in the shape that type calls with each piece.
      const custom = (kind: string) => (piece: string) =>
        send({ event: 'custom', data: { type: kind, content: piece } })
      send({ event: 'metadata', data: { run_id: randomUUID() } })
      if (question.includes('超时')) await wait(hour)
      await type(thinking, custom('thinking'))
      if (question.includes('断线')) return
      // An empty piece that marks the end of the thinking, before the answer begins.
      custom('thinking_done')('')
      await type(text, custom('answer'))
      // The first question that gets its full answer names the thread; later ones leave the title
      // alone.
      thread.metadata.title ??= question
      thread.updated_at = stamp()
      // Question and answer are added together, so the state route does not show a question
      // without its answer.
      thread.messages.push(
        { type: 'human', id: randomUUID(), content },
        {
          type: 'ai',
          id: randomUUID(),
          content: [
            { type: 'thinking', text: thinking },
            { type: 'text', text },
          ],
        },
      )
      send({ event: 'end', data: {} })
    })
  },
})
