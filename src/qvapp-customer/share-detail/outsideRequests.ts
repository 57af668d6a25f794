import type { OverviewProps } from '@/components/customer/overview/useOverview'
import type { ScoreRequests } from '../score/useVisitScores'
import { shareDetailApi as api } from './api'

interface Ids {
  vorId: string
  /** In the badge service; empty for a customer who isn't there. */
  customerId: string
  tenantId?: string
  estateId?: string
}

/** The outside requests, in the forms that the customer components call. */
export function outsideRequests({ vorId, customerId, tenantId, estateId }: Ids) {
  const place = { customerId, tenantId, estateId }

  // The header's badge and the quality block both wait for this response.
  let config: ReturnType<typeof api.outVisitScoreFindConfig> | undefined
  const findConfig = () => (config ??= api.outVisitScoreFindConfig({ customerId }))

  const points = (member: 'focusList' | 'pointList') => async () =>
    customerId ? api[member](place) : { code: '0', msg: '', data: {} }

  return {
    scores: {
      visitScoreFindConfig: findConfig,
      visitScoreSellingPointReachRecord: api.outSellingPointReachRecord,
      visitScoreCardInfo: api.outVisitScoreCardInfo,
      riskVorList: params => api.outRiskList({ ...place, visitId: params?.visitId }),
    } satisfies ScoreRequests,
    points: {
      focusVorList: points('focusList'),
      pointVorList: points('pointList'),
    } satisfies OverviewProps['requests'],
    hasScores: async () =>
      Boolean(customerId) &&
      findConfig().then(
        ({ data }) => Boolean(data?.length),
        () => undefined,
      ),
    reach: (params?: object) => api.outSellingPointReach({ ...params, ...place }),
    trajectory: () => api.outCustomerTrajectory({ ...place, vorId }),
  }
}
