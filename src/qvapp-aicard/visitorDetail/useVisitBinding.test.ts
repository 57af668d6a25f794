/*
 * Runs the binding of recordings against a faked backend and judges it by the requests sent and
 * the lists left behind. In these cases recording 6 is bound to visit 5, 7 is a candidate and 8
 * comes from an opener. Each test waits for the candidates first, because they load in the
 * background after init and can't be ticked before.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { provideEditionTest } from '@/config/baseUrl'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { boundAudiosKey } from './rules'
import { useVisitBinding } from './useVisitBinding'

// The edition set by the first test would otherwise reach the ones after it.
afterEach(() => provideEditionTest(() => false))

it('sends all requests about a visit to one service, also for a clinic', async () => {
  provideEditionTest(() => true)
  const service = '/ai-voice'
  const backend = useBackend({
    [`GET ${service}/app/visit/5`]: { data: { visit: { id: '5' } } },
    [`POST ${service}/visit/can-bind-audios`]: { data: { content: [{ id: '7' }], totalElements: 1 } },
  })
  const onChanged = vi.fn()
  const binding = useVisitBinding(onChanged)
  binding.init('5', false)
  await vi.waitFor(() => expect(binding.candidates.list).toHaveLength(1))
  binding.toggle({ id: '7' })
  await binding.visitGroupHandle()
  // Binding passes through the choice of models, so the save itself takes this second call.
  await binding.bindAnalysis()
  backend.end()
  expect(onChanged).toHaveBeenCalledWith([{ id: '7' }])
  // A path begins with its method, as in "POST /ai-voice/…", hence the space before the service.
  expect(backend.paths().filter(path => !path.includes(` ${service}/`))).toEqual([])
  expect(backend.paths()).toContain(`POST ${service}/visit/bind-audios`)
})

it('saves what was chosen, not what is tapped meanwhile', async () => {
  // Holds the answer to the unbind request back until the test calls it, which keeps the save
  // running.
  let unbound = () => {}
  const backend = useBackend({
    'GET /ai-voice/app/visit/5': { data: { visit: { id: '5' }, audios: [{ id: '6' }] } },
    'POST /ai-voice/visit/can-bind-audios': { data: { content: [{ id: '7' }], totalElements: 1 } },
    'POST /ai-voice/visit/unbind-audios': () => new Promise(done => (unbound = () => done({ data: true }))),
  })
  const binding = useVisitBinding(vi.fn())
  binding.init('5', true)
  await vi.waitFor(() => expect(binding.candidates.list).toHaveLength(1))
  // 6 is bound and therefore ticked, so this tap marks it for unbinding.
  binding.toggle({ id: '6' })
  const saved = binding.visitGroupHandle()
  await vi.waitFor(() => expect(backend.paths()).toContain('POST /ai-voice/visit/unbind-audios'))
  // Ignored while the save runs. What to bind is worked out only after the unbind has been
  // answered, so a tick accepted here would bind 7 as well.
  binding.toggle({ id: '7' })
  unbound()
  await saved
  backend.end()
  expect(backend.paths()).not.toContain('POST /ai-voice/visit/bind-audios')
})

it.each([
  ['handed over', [{ id: '8' }], ['8']],
  ['of the visit itself, where none were handed over', undefined, ['6']],
])('lists the bound recordings %s', async (_, handed, bound) => {
  const backend = useBackend({
    'GET /ai-voice/app/visit/5': { data: { visit: { id: '5' }, audios: [{ id: '6' }] } },
    'POST /ai-voice/visit/can-bind-audios': { data: { content: [{ id: '7' }], totalElements: 1 } },
  })
  if (handed) storage.set(boundAudiosKey, handed)
  const binding = useVisitBinding(vi.fn())
  binding.init('5', false)
  await vi.waitFor(() => expect(binding.candidates.list).toHaveLength(1))
  backend.end()
  expect(binding.bindList.value.map(({ id }) => id)).toEqual(bound)
  const asked = backend.requests.filter(({ path }) => path.endsWith('/can-bind-audios'))
  // One request in either case: at once where a list was handed over, else only after the visit
  // has told that 6 is bound and must be excluded.
  expect(asked.map(({ data }) => data.excludeAudioIds)).toEqual([bound])
})
