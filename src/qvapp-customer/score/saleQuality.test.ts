/*
 * Runs `loadQualityTabs` against a fake backend to check which card id it asks for: the one the
 * visit names, or the configured one, in either edition's service.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { provideEditionTest } from '@/config/baseUrl'
import { useBackend } from '@/qv-base/testing/backend'
import { loadQualityTabs } from './saleQuality'

it.each([
  ['names it', '/ai-voice', { type: 'analyze', cardId: 7 }, '', '7'],
  ['names only types', '/ai-voice', { type: 'analyze' }, '31', '31'],
  ["is a clinic's", '/lunex-ai-voice', { type: 'analyze', cardId: 7 }, '', '7'],
])('loads the quality card of a visit that %s from %s', async (_, service, card, setting, cardId) => {
  // The edition and the environment setting are global, so both are put back when the test ends.
  provideEditionTest(() => service === '/lunex-ai-voice')
  vi.stubEnv('VITE_QUALITY_CARD', setting)
  const model = { id: '1', modelName: '销讲' }
  const backend = useBackend({
    [`GET ${service}/visit-score/find/config`]: { data: [{ type: 1, scoreModelList: [{ modelId: '1' }] }] },
    [`GET ${service}/app/visit/3`]: { data: { cards: [card] } },
    // The model comes back only for the expected card id. With any other card the tab would be
    // labelled 模型1, so the label proves which card was requested.
    [`GET ${service}/app/visit/card/data`]: ({ data }) => ({
      data: { data: String(data.cardId) === cardId ? { modelId: '1', models: [model] } : {} },
    }),
  })
  onTestFinished(() => {
    backend.end()
    vi.unstubAllEnvs()
    provideEditionTest(() => false)
  })
  const { tabs } = await loadQualityTabs('3', '8')
  expect(tabs.map(({ label }) => label)).toEqual(['销讲'])
})
