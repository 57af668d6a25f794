/** Files that the agent made in a conversation. Another conversation doesn't know their ids. */
import { eventKinds } from '../../../src/qvapp-vor-claw/protocol'
import { refuse, type Call } from '#backend/server/service'
import { addConversation, type Conversation, type Workspace } from './store'
import { requireConversation } from './workspace'

const fileIdOf = (artifactId: string) => artifactId.split('@')[0]

/** The new conversation has the former one's turns, with artifact ids of its own. */
export function continueConversation(space: Workspace, { title, turns }: Conversation) {
  const conversation = addConversation(space, title)
  conversation.turns = turns.map(turn => ({
    ...turn,
    events: turn.events.map(event => {
      if (event.event !== eventKinds.file) return event
      const fileId = `${fileIdOf(event.data.fileId)}@${conversation.conversationId}`
      return { ...event, data: { ...event.data, fileId } }
    }),
  }))
  return conversation
}

export function requireArtifact(call: Call) {
  const { conversationId, fileId } = call.params
  const events = requireConversation(call, conversationId).turns.flatMap(turn => turn.events)
  const isKnown = events.some(({ event, data }) => event === eventKinds.file && data.fileId === fileId)
  return isKnown ? fileIdOf(fileId) : refuse('FILE_NOT_FOUND', '该会话中没有这个文件')
}
