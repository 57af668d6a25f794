/*
 * Runs `loadCard` against a replaced API whose answers come from a table, and checks the card
 * fields it returns or the bodies it sent. `load` sets the table afresh for each call. A refused
 * request does not reject the test's promise, since `loadCard` turns it into a result with
 * `loadFailed`.
 */
import { expect, it, vi } from 'vitest'
import type { BoardCardRequest } from './card'
import { loadCard } from './loaders'

/** Requests without an answer here fail. */
const server = vi.hoisted(() => ({
  answers: {} as Record<string, unknown>,
  bodies: {} as Record<string, unknown>,
}))
// `vi.mock` is hoisted above the imports, so its factory can use `server` only because that is
// hoisted as well.
vi.mock('../api/quantumApi', () => ({
  quantumApi: new Proxy(
    {},
    {
      get: (_, name: string) => async (body: unknown) => {
        server.bodies[name] = body
        // Looks for the key and not the value, so that a test can answer with null. The body is
        // recorded before this, for refused requests too.
        if (!(name in server.answers)) throw new Error('refused')
        return { data: server.answers[name] }
      },
    },
  ),
}))

function load(type: string, answers: Record<string, unknown>, config = {}) {
  // Changes the properties of the one object the mock refers to, and empties the bodies so that an
  // earlier load leaves no trace.
  Object.assign(server, { answers, bodies: {} })
  const request = {
    dateType: 'day',
    timeType: 'sign_time',
    estateId: '1',
    startTime: 'a',
    endTime: 'b',
    config: JSON.stringify(config),
  }
  return loadCard({ type, name: '', cardInfoId: '1' }, request as BoardCardRequest, { marketingAuth: 0 })
}
const modelList = [{ modelId: '12' }, { modelId: '13' }]

// The empty answer table of `visit` fails its only request with nothing kept, whereas a ranking
// has kept its empty list by then. `receiption_time` and `work_quality` get one of their two
// requests answered and keep that part.
it.each([
  ['visit', {}, {}],
  ['lunex_focus', {}, []],
  ['receiption_time', { visitTimerStat: [1] }, { list: [1] }],
  ['sales_speech', { pinModelList: modelList }, { modelList }],
  ['work_quality', { workQualityStat: { serviceScore: 1 } }, { serviceScore: 1 }],
  ['communication_performance', { communicationModelList: modelList }, { failed: true }],
])('marks a failed %s card and keeps what it had gathered', async (type, answers, resData) => {
  expect(await load(type, answers)).toEqual({ resData, loadFailed: true })
})

// The number 13 matches the listed '13' and stays as configured. With 'gone', `sales_speech` falls
// back to the first model, while `communication_performance` keeps the id and marks it as
// disabled.
it.each([
  ['sales_speech', 13, { modelId: 13 }],
  ['sales_speech', 'gone', { modelId: '12' }],
  ['communication_performance', 'gone', { modelId: 'gone', modelDisabled: true }],
])('chooses the model of %s configured as %s', async (type, modelId, expected) => {
  const answers = {
    pinModelList: modelList,
    cardStat: {},
    lastSyncTime: '',
    communicationModelList: modelList,
    communicationCardStat: {},
  }
  expect((await load(type, answers, { modelId })).resData).toMatchObject(expected)
})

it('sends only the period for golden quotes, and no statistics request without a model', async () => {
  await load('golden_usage', { lunexGoldenUsageCard: null })
  expect(server.bodies.lunexGoldenUsageCard).toEqual({
    dateType: 'day',
    startTime: 'a',
    endTime: 'b',
    timeType: 'last_event_time',
  })
  // `communicationCardStat` has no answer here, so asking for it would have given a failed card
  // instead of `noModel`.
  expect((await load('communication_performance', { communicationModelList: null })).resData).toEqual({
    noModel: true,
  })
})
