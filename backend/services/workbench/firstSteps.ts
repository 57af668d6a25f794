import { keep } from '#backend/server/kept'
import { defineService } from '#backend/server/service'

/** People who have seen how a badge is bound. */
const seen = keep('badge guides seen', () => new Set<string>())

export default defineService({
  'GET /ai-voice/v2/estate/app/first/operation': ({ user, world }) =>
    !seen.has(user.id) && !world.devices.ofUser(user.id),
  'GET /ai-voice/v2/estate/app/first/operation/save': ({ user }) => void seen.add(user.id),
})
