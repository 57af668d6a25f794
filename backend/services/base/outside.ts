import { defineService } from '#backend/server/service'

/**
 * A partner's system beside the sample project: it calls our projects "CRM-1101" and our visits "T" and their
 * number; its customers are the `oppId` of ours.
 */
export default defineService({
  'GET /vorane-openapi/project-mapping/query-by-third': ({ query, world }) => {
    const estate = world.estateOf(/^CRM-(\d+)$/.exec(query.thirdProjectId ?? '')?.[1] ?? '')
    return estate && { estateId: estate.id, tenantId: estate.tenantId }
  },
  'POST /customer/visit/get-visit-by-third': ({ query, world }) => {
    const visit = world.visits.find(/^T(\d+)$/.exec(query.visitId ?? '')?.[1])
    return visit && { id: visit.id, visitStartTime: visit.startTime }
  },
  'GET /panke/app/panke/get-pankeId-by-visitId': ({ query, world }) => {
    const visit = world.visits.find(query.visitId)
    return visit && world.reviews.find(`3${visit.id.slice(1)}`)?.eventRecordId
  },
})
