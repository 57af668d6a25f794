import { keep } from '#backend/server/kept'
import { defineService, refuse } from '#backend/server/service'

/** The latest usage events, so that somebody can look at what the app reports. */
const events = keep('usage events', () => [] as unknown[])
const most = 1000

export default defineService({
  'POST /dc/api/v1/report': ({ body }) => {
    if (!Array.isArray(body?.events)) refuse('400', '缺少 events', { status: 400 })
    events.push(...body.events)
    events.splice(0, events.length - most)
  },
})
