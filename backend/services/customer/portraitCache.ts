import { defineService, refuse } from '#backend/server/service'

/** What one page hands to the portrait page, which may be opened from a shared link. */
const entries = new Map([
  // A link that the sample consultant has shared.
  ['shared', JSON.stringify({ title: '全部客户', estateId: '1101', currentUserId: '9001', groupId: '1' })],
])

export default defineService({
  'POST /customer/out/save-cache': ({ body }) => {
    const key = `cache${entries.size}`
    entries.set(key, body.cacheStr)
    return { key }
  },
  'GET /customer/out/get-cache/:key': ({ params }) =>
    entries.has(params.key)
      ? { cacheStr: entries.get(params.key) }
      : refuse('400', '分析已过期，请从客户列表重新打开'),
})
