/** No messaging app is at hand, so this service plays the user: it scans a code and greets the bot after a while. */
import { toBuffer } from 'qrcode'
import { addAnsweredTurn } from '#backend/records/workspace/replies'
import { addConversation, nextId } from '#backend/records/workspace/store'
import { workspaceOf } from '#backend/records/workspace/workspace'
import { keep } from '#backend/server/kept'
import { defineService, refuse, type Call } from '#backend/server/service'
import { minute } from '#backend/world/time'

/**
 * Milliseconds from the making of a code until a poll finds it scanned.
 */
const scannedAfter = 9000
/**
 * Milliseconds from binding until the channel becomes active and its greeting may appear.
 */
const greetedAfter = 12_000
const codeLife = 5 * minute

/**
 * Codes wait here between the request that draws one and the polls that ask about it, by session
 * key.
 */
const codes = keep(
  'workspace codes',
  () => new Map<string, { type: string; channelId: string; madeAt: number }>(),
)
/**
 * A workspace has at most one channel of each type, and the type comes from the query. Undefined
 * when none is bound.
 */
const channelOf = (call: Call) => workspaceOf(call).channels[call.query.type]

export default defineService({
  'GET /vorclaw/app/v2/channels/status': call => {
    const channel = channelOf(call)
    if (!channel) return { bound: false, externalIdAvailable: false, channelId: '' }
    const { channelId, enabled, expired, activeAt } = channel
    if (!enabled) refuse('403', '渠道已停用')
    // An expired channel keeps its entry but reports as not bound. A fresh one is bound at once,
    // while externalIdAvailable turns true only when activeAt has come, 12 seconds later.
    return { bound: !expired, externalIdAvailable: !expired && Date.now() >= activeAt, channelId }
  },
  'GET /vorclaw/app/v2/channels': call =>
    [channelOf(call) ?? []].flat().map(({ channelId, enabled }) => ({ channelId, enabled })),
  'GET /vorclaw/app/v2/channels/credit-status': call => {
    const other = call.world.estatesOf(call.user.tenantId).find(({ id }) => id !== call.session.estateId)
    // Names a project only when the channel exists and is switched off; without a channel the
    // comparison with false fails and the list is empty.
    return {
      insufficientProjects:
        other && channelOf(call)?.enabled === false
          ? [{ projectId: other.id, projectName: other.showName }]
          : [],
    }
  },
  'GET /vorclaw/app/v2/channels/sessions': call => {
    const space = workspaceOf(call)
    return Object.entries(space.channels).flatMap(([channelType, channel]) => {
      // Returning an empty list makes flatMap leave the channel out.
      if (!channel?.enabled || channel.expired || Date.now() < channel.activeAt) return []
      let conversation = space.conversations.find(one => one.channelType === channelType)
      // The first look after activeAt creates the conversation with its greeting. Later looks find
      // it by channel type, so the greeting isn't repeated.
      if (!conversation) {
        conversation = addConversation(space, '渠道会话', { conversationKind: 'channel', channelType })
        addAnsweredTurn(call, space, conversation, '你好，看看我的客户情况', channel.activeAt)
      }
      const { conversationId, title, lastActivityAt } = conversation
      return { sessionId: conversationId, channelType, channelId: channel.channelId, title, lastActivityAt }
    })
  },
  'POST /vorclaw/app/v2/channels/qr-code': async ({ query, origin }) => {
    // The channel id is chosen before anything is bound, so the client already holds it while it
    // polls.
    const [sessionKey, channelId, madeAt] = [nextId('qr'), nextId('channel'), Date.now()]
    codes.set(sessionKey, { type: query.type, channelId, madeAt })
    const picture = await toBuffer(`${origin}/vorclaw/bind/${sessionKey}`, { width: 400, margin: 2 })
    return {
      sessionKey,
      channelId,
      qrcodeImgBase64: picture.toString('base64'),
      expiresAt: madeAt + codeLife,
    }
  },
  'GET /vorclaw/app/v2/channels/qr-code/:sessionKey': call => {
    const { type, channelId, madeAt } = codes.get(call.params.sessionKey) ?? refuse('404', '二维码不存在')
    const age = Date.now() - madeAt
    // A poll after 8 seconds gets "waiting", one after 9 seconds goes on to bind, and one after
    // more than 5 minutes gets "expired".
    if (age < scannedAfter || age > codeLife) return { status: age > codeLife ? 'expired' : 'waiting' }
    const { channels } = workspaceOf(call)
    // A live channel is left alone, otherwise each further poll would push activeAt back by
    // another 12 seconds. An expired one is replaced.
    if (!channels[type] || channels[type].expired)
      channels[type] = { channelId, enabled: true, activeAt: Date.now() + greetedAfter }
    return { status: 'confirmed', channelInstanceId: channelId, channelId }
  },
  'POST /vorclaw/app/v2/channels/:channelId/unbind': call => {
    // The query's type and the path's id must name the same channel. With none bound the left side
    // is undefined, so this refuses as well.
    if (channelOf(call)?.channelId !== call.params.channelId) refuse('404', '渠道不存在或已解绑')
    delete workspaceOf(call).channels[call.query.type]
  },
})
