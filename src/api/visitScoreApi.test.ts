import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { fetchHasServiceScore, visitScoreApi } from './visitScoreApi'

const edition = vi.hoisted(() => ({ isLunex: false }))
vi.mock('@/config/baseUrl', async original => ({
  ...(await original<typeof import('@/config/baseUrl')>()),
  isLunexEdition: () => edition.isLunex,
}))

let backend: ReturnType<typeof useBackend>
beforeEach(() => (backend = useBackend()))
afterEach(() => backend.end())

it('asks the service of the edition at that moment, for all but the diagnosis of a customer', async () => {
  const visit = { visitId: '6', customerId: '2', vorId: '1' }
  await visitScoreApi.visitScoreCardInfo(visit)
  edition.isLunex = true
  await visitScoreApi.visitScoreCardInfo(visit)
  await visitScoreApi.visitScoreCardDiagnosis(visit)
  await visitScoreApi.visitScoreCardDiagnosisAggregate(visit)
  expect(backend.requests.map(({ path, data }) => [path, data])).toEqual([
    ['/ai-voice/visit-score/card/info', visit],
    ['/lunex-ai-voice/visit-score/card/info', visit],
    ['/lunex-ai-voice/visit-score/card/diagnosis', { visitId: '6' }],
    ['/ai-voice/visit-score/card/diagnosis/aggregate', { customerId: '2' }],
  ])
})

it('knows of scores only when the tenant has some', async () => {
  const path = 'GET /ai-voice/visit-score/find/config'
  const seen = []
  for (const answer of [{ data: [{ type: 1 }] }, { data: [] }, { code: '500', msg: '系统繁忙' }]) {
    backend.answers[path] = answer
    seen.push(await fetchHasServiceScore())
  }
  expect(seen).toEqual([true, false, undefined])
  expect(backend.toasts).toEqual(['系统繁忙'])
})
