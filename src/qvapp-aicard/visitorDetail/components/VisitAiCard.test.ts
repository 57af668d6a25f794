/*
 * Mounts the card of a visit on a fake backend that answers with its content, then follows the
 * taps through to requests, toasts and events.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import VisitAiCard from './VisitAiCard.vue'

function open(type: string, data: object, props = {}) {
  const backend = useBackend({ 'GET /ai-voice/app/visit/card/data': { data: { data } } })
  onTestFinished(backend.end)
  return { backend, ...mount(VisitAiCard, { card: { cardId: 6, type }, visitId: '5', ...props }) }
}

it('keeps the choice of scenes while the table of one of them fails to load', async () => {
  const { backend, root, tap } = open('scene', { scenes: [{ id: '1', sceneName: '沙盘' }] })
  // The content path is the only key here. Replacing its answer after the scenes have appeared
  // makes just the later requests fail.
  const [path] = Object.keys(backend.answers)
  await tap('沙盘')
  backend.answers[path] = { code: '500', msg: '服务繁忙' }
  await tap('确定')
  await vi.waitFor(() => expect(root.textContent).toContain('服务繁忙'))
  // These taps work only if the scenes are still offered after the failure; the second '1' among
  // the requests proves the retry.
  await tap('沙盘')
  await tap('确定')
  await vi.waitFor(() =>
    expect(backend.requests.map(({ data }) => data.sceneId)).toEqual([undefined, '1', '1']),
  )
})

it.each([
  [[], 0],
  [[{ fileId: { id: '1' }, speechId: '2' }], 1],
])('looks for the passages of a label only when it has any: %j', async (matches, times) => {
  const onHits = vi.fn()
  const speechTags = [{ speechName: '首付充足', matches }]
  const { backend, tap } = open('label', { labels: [{ dimensionId: '1', speechTags }] }, { onHits })
  await tap('首付充足')
  expect([backend.toasts, onHits.mock.calls.length]).toEqual([['首付充足'], times])
})

it.each([
  [{ type: 'risk', cardId: null, id: 4 }, 4],
  [{ type: 'analyze' }, '31'],
])('asks for the content of the card %j', async (card, cardId) => {
  // Must be set before mounting, because the `analyze` card has no id of its own and asks with
  // this one.
  vi.stubEnv('VITE_QUALITY_CARD', '31')
  onTestFinished(() => void vi.unstubAllEnvs())
  const { backend } = open('', {}, { card })
  await vi.waitFor(() => expect(backend.requests.map(({ data }) => data.cardId)).toEqual([cardId]))
})
