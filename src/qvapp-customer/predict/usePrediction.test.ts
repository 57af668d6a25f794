import { afterEach, expect, it, vi } from 'vitest'
import { h, nextTick, shallowReactive, watch } from 'vue'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, mountSetup } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import ClassifyCard from './components/ClassifyCard.vue'
import { predictTabs } from './predictTabs'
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

it('shows what belongs to the corrected type, or that it could not be loaded', async () => {
  const detail = 'GET /customer/predict/category/detail'
  backend = useBackend({
    'GET /customer/predict/running/1': { data: false },
    'GET /customer/customer/detail/1': { data: { predict: { categoryId: '7' } } },
    'POST /customer/predict/cus-category/add': { data: true },
    [detail]: ({ data }) => ({ data: [{ title: '重要关注点', contents: data.categoryId }] }),
  })
  const { start, tabs, handleModifyReasonConfirm } = usePrediction({ vorId: '1', linkToken: '' })
  const feature = () => tabs.data?.[0].content[0].contents
  start()
  await vi.waitFor(() => expect(feature()).toBe('7'))
  await handleModifyReasonConfirm({ id: '8', reason: '' })
  await vi.waitFor(() => expect(feature()).toBe('8'))
  backend.answers[detail] = { code: '500', msg: '忙' }
  await handleModifyReasonConfirm({ id: '9', reason: '' })
  await vi.waitFor(() => expect(tabs.status).toBe('failed'))
})

it.each([
  ['stays open', '改善置换型', '策略建议'],
  ['gives way when the new type has none', '暂无明确类型', '推荐话术'],
])('a tab of the former type %s', async (_, categoryName, open) => {
  backend = useBackend()
  const internetPortrait = { data: undefined, status: 'loading', error: '', retry() {} } as const
  const props = shallowReactive({
    tabsList: predictTabs('首次置业型', true, []),
    lock: false,
    internetPortrait,
  })
  const { root, tap } = mount(() => h(ClassifyCard, props))
  await tap('策略建议')
  props.tabsList = predictTabs(categoryName, true, [])
  await nextTick()
  await nextTick()
  expect(root.querySelector('[aria-selected="true"]')?.textContent).toBe(open)
})

it('stays on show while it is read again the next morning', async () => {
  backend = useBackend({
    'GET /customer/predict/running/1': { data: false },
    'GET /customer/customer/detail/1': { data: { cusName: '林晓', predict: { categoryId: '7' } } },
    'POST /customer/predict/cus-category/latest-by-vor': { data: { categoryName: '改善置换型' } },
  })
  const { result: prediction } = mountSetup(() => usePrediction({ vorId: '1', linkToken: '' }))
  prediction.start()
  await vi.waitFor(() => expect(prediction.tabs.status).toBe('ready'))
  backend.answers['GET /customer/customer/detail/1'] = {
    data: { cusName: '林晓晓', predict: { categoryId: '7' } },
  }
  const isShown = () =>
    !prediction.loading.value && Boolean(prediction.tabs.data && prediction.record.data?.categoryName)
  const gone = vi.fn()
  watch(isShown, gone, { flush: 'sync' })
  beginNextDay()
  await vi.waitFor(() => expect(prediction.vorData.value?.cusName).toBe('林晓晓'))
  await new Promise(done => setTimeout(done))
  expect(gone).not.toHaveBeenCalled()
})
