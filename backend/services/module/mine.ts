/*
 * Lets users read and replace their avatar and switch their message popups, and tells the app
 * whether their role opens the learning entry. Older and newer routes share the same two avatar
 * handlers.
 */
import { moduleRoleOf } from '#backend/records/moduleSession'
import { keep } from '#backend/server/kept'
import { type Call, defineService } from '#backend/server/service'

/**
 * Stores the ids of users who opted out, so popups are on for anybody who has never touched the
 * switch.
 */
const withoutPopups = keep('module message popups off', () => new Set<string>())

const getAvatar = ({ user }: Call) => ({ userAvatar: user.avatar.url })
/**
 * Replaces the whole avatar object, so the previous id goes too; `void` keeps the assigned value
 * out of the answer.
 */
const setAvatar = ({ user, body }: Call) => void (user.avatar = { id: '', url: String(body.avatar) })

export default defineService({
  'GET /vazaviv-basic-platform/user/v1/c/user-info-detail': getAvatar,
  'GET /vazaviv-basic-platform/user/v1/c/self-avatar': getAvatar,
  'PUT /vazaviv-basic-platform/user/v1/c/user-info': setAvatar,
  'POST /vazaviv-basic-platform/user/v1/update-self-avatar': setAvatar,
  'GET /vorane-edu/qv-edu/mobile/testOpen': call => ({ isOpen: moduleRoleOf(call) !== 'other', iconUrl: '' }),
  'GET /vazaviv-sale/sale-msg-config/v1/query-msg-popup': ({ user }) => ({
    isOpen: !withoutPopups.has(user.id),
  }),
  'POST /vazaviv-sale/sale-msg-config/v1/switch-msg-popup': ({ user, body }) =>
    void (body.isOpen ? withoutPopups.delete(user.id) : withoutPopups.add(user.id)),
})
