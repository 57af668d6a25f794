import { afterEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { usePrediction } from './usePrediction'

vi.mock('@/composables/usePoll', () => ({ usePoll: (task: () => unknown) => ({ start: task }) }))

const report = vi.fn()
const putBack = standIn('analytics', { onEventObject: report })
let backend: ReturnType<typeof useBackend>
afterEach(() => {
  putBack()
  backend.end()
})

it('reports a correction with the customer’s phone', async () => {
  backend = useBackend({
    'GET /customer/predict/running/1': { data: false },
    'GET /customer/customer/detail/1': { data: { cusPhone: '138****6620', predict: { categoryId: '7' } } },
    'POST /customer/predict/cus-category/add': { data: true },
  })
  const prediction = usePrediction({ vorId: '1', linkToken: '' })
  prediction.start()
  await vi.waitFor(() => expect(prediction.vorData.value).toBeDefined())
  expect(await prediction.handleModifyReasonConfirm({ id: '8', reason: '' })).toBe(true)
  expect(report).toHaveBeenLastCalledWith(
    'SuperProfile_customerForecastDetailPageSubmitEditInfo',
    JSON.stringify({ phone: '138****6620' }),
  )
})
