/*
 * Composes posts about an estate from fixed openings and the options in the request, and keeps
 * them per user and estate. The first access to a list fills it with twelve samples, so every
 * route reaches the notes through notesOf. Generating streams a new note and stores it as a draft
 * at the end; publishing edits that stored note.
 */
import type { NoteRecord } from '../../../src/qvapp-xhs/general/noteApi'
import { reportCategories } from '#backend/records/agents/reportCategories'
import { keep } from '#backend/server/kept'
import { type Call, applyEdit, defineService, paged, refuse } from '#backend/server/service'
import { eventStream } from '#backend/server/streams'
import { dayAt, stamp } from '#backend/world/time'

/**
 * The counter is shared by all lists, so ids are unique across users. The first note gets 570001.
 */
const state = keep('social-notes', () => ({ byUser: new Map<string, NoteRecord[]>(), lastId: 570_000 }))

/**
 * The titles stop in mid-sentence because write appends the estate's name.
 */
const angles: Record<string, [title: string, opening: string]> = {
  楼盘种草: ['看了十几个盘，最后心动的是', '周末带客户看房，一进示范区就被湖面和树荫留住了。'],
  户型解析: ['118㎡ 做出三房两卫，实拍', '三开间朝南，冬天下午三点客厅还有阳光，老人房紧挨着卫生间。'],
  区位配套: ['步行八分钟到地铁，带你逛', '从小区门口出发，学校、商场和地铁口都在一刻钟的路程里。'],
  购房攻略: ['首付怎么准备？算一笔账，以', '先定总价再看户型，月供尽量不超过家庭收入的四成。'],
}
/**
 * dictValue has to equal the key in angles, since write looks the opening up by it. Codes count
 * from 1 in the order of the keys.
 */
const contentCategories = Object.keys(angles).map((name, index) => ({
  dictName: name,
  dictValue: name,
  dictCode: `NOTE_${index + 1}`,
  sortOrder: index + 1,
}))

function write({ world, session }: Call, asked: Record<string, any>) {
  const estate = world.estateOf(session.estateId)!
  // An unknown or missing content type falls back to the first category.
  const [title, opening] = angles[asked.contentType] ?? angles.楼盘种草
  const source = world.library.find(asked.knowBaseFileId)
  // A wish for a short text drops the optional paragraphs even if their options are on. "简洁一点"
  // leaves the opening, the address and the tags.
  const isShort = /短|精简|简洁/.test(asked.question ?? '')
  // An option that is off leaves an empty string, which the filter below removes so that no gap
  // appears in the text.
  const paragraphs = [
    `【正文】${opening}`,
    `${estate.showName}就在${estate.address}。${source?.content ? `资料里最值得看的是${source.content}。` : ''}`,
    asked.intelSentenceEable && !isShort ? '好房子不用多说，住进去的每个早晨都会替它说话。' : '',
    asked.question && !isShort ? `补充一点大家关心的：${asked.question}，欢迎留言，我逐条回复。` : '',
    asked.imageAssistant && !isShort ? '配图建议：封面用客厅全景，后面依次放户型图和园林。' : '',
    `#${estate.showName} #${estate.city}买房${asked.hotKnowledge ? ' #看房日记' : ''}`,
  ]
  return { title: title + estate.showName, content: paragraphs.filter(Boolean).join('\n\n') }
}

/** The newest first. */
function notesOf(call: Call) {
  const key = `${call.user.id}:${call.session.estateId}`
  // A function, so that ids are used up just when the list is missing. The id must be raised
  // before sessionId reads it, which gives both the same number. Every third note, from index 0,
  // is a draft, and the day offsets run from -1 down to -23.
  const earlier = () =>
    Array.from({ length: 12 }, (_, index) => ({
      id: String(++state.lastId),
      sessionId: `note-${state.lastId}`,
      ...write(call, { contentType: contentCategories[index % 4].dictValue, intelSentenceEable: index % 3 }),
      status: index % 3 ? 'PUBLISHED' : 'DRAFT',
      author: call.user.name,
      updateTime: dayAt(-1 - index * 2, '20:15'),
    }))
  if (!state.byUser.has(key)) state.byUser.set(key, earlier())
  return state.byUser.get(key)!
}
/**
 * Searches the caller's own list for the current estate, so a note from another one is reported as
 * missing.
 */
const requireNote = (call: Call, id: unknown) =>
  notesOf(call).find(note => note.id === id) ?? refuse('404', '笔记不存在')

export default defineService({
  'GET /agent-survey/agents/dictionaries': ({ query }) =>
    ({ CONTENT_CATEGORY: contentCategories, REPORT_CATEGORY: reportCategories })[query.dictType] ?? [],
  'GET /agent-survey/agents/xhs/knowledge-base-files': ({ world, session }) =>
    world.library
      .ofEstate(session.estateId)
      .filter(file => file.type === 'doc' && file.state === 'NORMAL' && file.risk === 'NORMAL')
      .map(({ id, name }) => ({ knowledgeBaseFileId: id, knowledgeBaseFileName: name })),
  'POST /agent-survey/agents/xhs/notes': call => paged(notesOf(call), call.body),
  'GET /agent-survey/agents/xhs/notes/:id': call => requireNote(call, call.params.id),
  'POST /agent-survey/agents/xhs/notes/publish': call => {
    const { id, title, content } = call.body
    // The note keeps its place in the list although its update time changes.
    applyEdit(requireNote(call, id), { title, content, status: 'PUBLISHED', updateTime: stamp() })
  },

  /** A suggestion with "保证升值" is refused by the content check. */
  'POST /agent-survey/agents/xhs/generate-property-note': call => {
    // Has to run before the id is taken: on first use it creates the twelve samples, which take
    // their ids from the same counter.
    const notes = notesOf(call)
    const id = String(++state.lastId)
    // A given session id is kept, yet each generation still adds a note with an id of its own.
    const sessionId = call.body.sessionId ?? `note-${id}`
    const note = write(call, call.body)
    return eventStream(async ({ send, type }) => {
      send({ event: 'start', data: { conversation_id: sessionId } })
      // Ends the stream without storing a note; the id already taken stays unused.
      if (call.body.question?.includes('保证升值'))
        return send({ event: 'error', data: { data: { content: '建议含有违规内容，请修改后重试' } } })
      await type(note.content, content => send({ event: 'message', data: { data: { content } } }))
      send({ event: 'title', data: { data: { title: note.title } } })
      // Stored before the close event, so a list loaded on that event already has the draft.
      notes.unshift({ id, sessionId, ...note, status: 'DRAFT', author: call.user.name, updateTime: stamp() })
      send({ event: 'close', data: {} })
    })
  },
})
