/*
 * Filters the area list, checks a change of project and leads a client along a chain of jumps. No
 * state is kept between calls: the step in the address alone decides the answer, so steps 1 to 4
 * point to the next one and step 5 opens the workbench.
 */
import { defineService, refuse } from '#backend/server/service'
import { areas } from '#backend/world/areas'

/** The chain of jumps that ends on a page; a client follows five at most. */
const jumps = 5

export default defineService({
  'GET /marketing/area/list': ({ query }) =>
    areas.filter(
      area =>
        (!query.level || area.level === Number(query.level)) &&
        (!query.partentId || area.parentId === query.partentId),
    ),
  'PUT /vorclaw/out/v2/current-project': ({ body }) => {
    if (!body?.tenantId || !body.vorId || !body.projectId) refuse('400', '参数不完整')
  },
  'GET /ai-voice/app/visit/file/upload': () => ({}),
  'POST /ai-voice/app/jump/:step': ({ params }) => {
    const step = Number(params.step)
    // The negated range also refuses a step that is not a number, since NaN fails both
    // comparisons.
    if (!(step >= 1 && step <= jumps)) refuse('400', '链接已失效')
    return step < jumps
      ? { action: 'request', target: { url: `/ai-voice/app/jump/${step + 1}`, p: {} } }
      : { action: 'open', target: { url: '/pages/workbench/index', p: {} } }
  },
})
