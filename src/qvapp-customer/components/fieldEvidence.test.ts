/*
 * Taps the source of a value for each of the three traces and counts the pages opened, first with
 * the user staying and then with the user leaving during the lookup.
 */
import { expect, it, onTestFinished } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { handleTransit } from './fieldEvidence'

it.each([
  [
    'aivoice',
    'POST /ai-voice/audio/nlp/customer:hitList',
    [{ audioId: '7', hitItemList: [{ speechList: [{ speechId: '5', speechName: '学区' }] }] }],
  ],
  ['follow', 'GET /follow/app/follow/field-hits', [{ followId: '7' }]],
  ['panke', 'POST /panke/app/panke/vor/im/query', { target: { url: '/review' } }],
])('opens what is behind a value from %s, unless the user has left', async (trace, request, data) => {
  let opened = 0
  onTestFinished(
    standIn('pages', { openPage: async () => (opened++, { ok: true as const, page: {} as never }) }),
  )
  // The second lookup leaves a page on the shared stack, which would reach the next test.
  onTestFinished(() => void (stack.length = 0))
  const backend = useBackend({ [request]: { data } })
  onTestFinished(backend.end)
  const ids = { vorId: '1', fieldId: '306', customerId: '3', aiVoiceId: '2', pankeVisible: true }
  const open = () => handleTransit({ trace, tagValue: '学区' }, ids)
  await open()
  expect(opened).toBe(1)
  // Another page comes on top before the answer arrives, so the result must be dropped without
  // opening anything or showing a toast.
  backend.answers[request] = () => (stack.push(makePage('/another', undefined, undefined, 0)), { data })
  await open()
  expect([opened, backend.toasts]).toEqual([1, []])
})
