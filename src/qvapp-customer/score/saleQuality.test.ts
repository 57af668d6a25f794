import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { loadQualityTabs } from './saleQuality'

it.each([
  ['names it', { type: 'analyze', cardId: 7 }, '', '7'],
  ['names only types', { type: 'analyze' }, '31', '31'],
])('loads the quality card of a visit that %s', async (_, card, setting, cardId) => {
  vi.stubEnv('VITE_QUALITY_CARD', setting)
  const model = { id: '1', modelName: '销讲' }
  const backend = useBackend({
    'GET /ai-voice/visit-score/find/config': { data: [{ type: 1, scoreModelList: [{ modelId: '1' }] }] },
    'GET /ai-voice/app/visit/3': { data: { cards: [card] } },
    'GET /ai-voice/app/visit/card/data': ({ data }) => ({
      data: { data: String(data.cardId) === cardId ? { modelId: '1', models: [model] } : {} },
    }),
  })
  onTestFinished(() => {
    backend.end()
    vi.unstubAllEnvs()
  })
  const { tabs } = await loadQualityTabs('3', '8')
  expect(tabs.map(({ label }) => label)).toEqual(['销讲'])
})
