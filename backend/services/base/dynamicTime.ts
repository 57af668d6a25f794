/*
 * Answers a preview of a relative time choice with the start and end that localTimeRange works
 * out.
 */
import { localTimeRange } from '../../../src/utils/dynamicTime'
import { defineService } from '#backend/server/service'

export default defineService({
  'POST /customer/customer-group/dynamics-time/preview': ({ body }) => {
    // When there is no range, the empty list leaves both times undefined.
    const [startTime, endTime] = localTimeRange(body?.timeType, Number(body?.variable)) ?? []
    return { startTime, endTime }
  },
})
