/*
 * Checks how models are narrowed to a selection, and how `useAnalysisModels` keeps that selection
 * while answers fail or arrive late. `GET` and `POST` are mocks, so each test decides what the
 * server knows and when it answers. The results are read from the composable's refs, the
 * `modelIds` sent and the toasts shown.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { showToast } from '@/platform/dialogs'
import { GET, POST } from '@/qv-base/http/http'
import { normalizeVisitModelsToSelection } from './analysisModels'
import { useAnalysisModels } from './useAnalysisModels'

vi.mock('@/platform/dialogs')
// The rest of the module stays real, because the composable judges answers with its `isOk`.
vi.mock('@/qv-base/http/http', async load => ({ ...(await load<object>()), GET: vi.fn(), POST: vi.fn() }))

const model = (id: number, modelCategory: number) => ({ id, modelCategory, modelName: `模型${id}` })

// Kinds 7 and 5 are not offered and the entry without an id is dropped. Models 3 and 6 share kind
// 1 and keep the order in which they were given.
it('keeps the kinds that a person can choose, in their order', () => {
  const given = [
    model(1, 3),
    model(2, 7),
    model(3, 1),
    { modelCategory: 1 },
    model(4, 5),
    model(5, 6),
    model(6, 1),
  ]
  const { ids, text } = normalizeVisitModelsToSelection(given)
  expect([ids, text]).toEqual([['3', '6', '1', '5'], '模型3、模型6、模型1、模型5'])
})

beforeEach(() => {
  vi.clearAllMocks()
  vi.mocked(POST).mockResolvedValue({ code: '0', data: null, msg: '' })
})
const withdrawn = '所选模型已失效，请重新选择'
// The columns are the models on offer (undefined: the request fails), the visit, the returned
// value, the ids sent (undefined: no request) and the toasts.
it.each([
  ['all can be used', [1, 2], 'v', true, ['1', '2'], []],
  ['one was withdrawn', [2], 'v', true, ['2'], [[withdrawn]]],
  ['all were withdrawn', [], 'v', false, undefined, [[withdrawn]]],
  ['nobody knows which can be used', undefined, 'v', true, ['1', '2'], []],
  ['there is no visit', [1, 2], '', false, undefined, [['未获取到来访单ID']]],
])('judges a visit again when %s', async (_, available, visitId, goesOn, sent, toasts) => {
  vi.mocked(GET as (options: object) => Promise<unknown>).mockImplementation(async () => {
    if (!available) throw new Error('offline')
    return { code: '0', data: available.map(id => model(id, 1)), msg: '' }
  })
  const models = useAnalysisModels()
  // A number and a text are mixed on purpose: both must be sent as text.
  await models.updateAnalysisModelSelection([1, '2'])
  expect(await models.analyzeAgain(visitId)).toBe(goesOn)
  expect(
    vi.mocked(POST).mock.calls.map(([{ params }]) => (params as { modelIds: string[] }).modelIds),
  ).toEqual(sent ? [sent] : [])
  expect(vi.mocked(showToast).mock.calls).toEqual(toasts)
})

it('shows the models that the user chose, also when those of the visit arrive later', async () => {
  // The promise runs its callback at once, so `answerVisit` is set before it is used.
  let answerVisit!: (visit: object) => void
  const visit = new Promise<object>(done => (answerVisit = done))
  vi.mocked(GET as (options: { url: string }) => Promise<unknown>).mockImplementation(async ({ url }) =>
    url.endsWith('/model/available/list') ? { code: '0', data: [model(1, 1), model(2, 3)], msg: '' } : visit,
  )
  const models = useAnalysisModels()
  const prefilled = models.prefillAnalysisModelFromVisitDetail('v')
  // The choice is made while the visit's request is still open; the late answer with model 1 must
  // not replace model 2.
  await models.updateAnalysisModelSelection(['2'])
  answerVisit({ code: '0', data: { models: [model(1, 1)] }, msg: '' })
  await prefilled
  expect(models.analysisModelIds.value).toEqual(['2'])
  expect(models.analysisModelTagModels.value).toMatchObject([{ id: '2', modelName: '模型2' }])
})

it("drops one visit's models when another visit's can't be read", async () => {
  const get = vi.mocked(GET as (options: object) => Promise<unknown>)
  const models = useAnalysisModels()
  get.mockResolvedValue({ code: '0', data: { models: [model(1, 1)] }, msg: '' })
  await models.prefillAnalysisModelFromVisitDetail('v')
  expect(models.analysisModelIds.value).toEqual(['1'])
  // The failure must leave the selection empty, or visit `w` would be judged with the models of
  // `v`.
  get.mockRejectedValue(new Error('offline'))
  await models.prefillAnalysisModelFromVisitDetail('w')
  expect([models.analysisModelIds.value, models.analysisModelTagModels.value]).toEqual([[], []])
})
