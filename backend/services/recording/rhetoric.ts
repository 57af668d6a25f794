/*
 * Serves the titles of a standard talk and adds passages from recordings as examples under them.
 */
import { defineService, refuse } from '#backend/server/service'
import { rhetorics } from '#backend/world/rhetorics'
import { ownRecording } from './recordings'

export const requireTalk = (id: unknown) =>
  rhetorics.find(talk => talk.id === String(id)) ?? refuse('404', '说辞不存在')

export default defineService({
  'GET /ai-voice/app/standard/rhetoric/rhetoric-context-title': ({ query }) => requireTalk(query.id).titles,
  'POST /ai-voice/app/standard/rhetoric/add-context': call => {
    const { infoId, titleId, audioId, beginTime, endTime, rhetoricContext } = call.body
    const talk = requireTalk(infoId)
    // Titles have two levels, and an example can only hang under one of the second.
    if (!talk.titles.some(({ children }) => children.some(({ id }) => id === titleId)))
      refuse('404', '标题不存在')
    // Refuses a recording that the caller may not hear, before anything is stored. The example
    // then keeps the id of the record itself.
    const { id } = ownRecording(call, audioId)
    talk.examples.push({ titleId, audioId: id, userId: call.user.id, beginTime, endTime, rhetoricContext })
  },
})
