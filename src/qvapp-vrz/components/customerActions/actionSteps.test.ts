/*
 * Checks what the user sees and what the caller gets back when a customer action is refused or
 * gets no answer. The first two tests run the actions against a fake backend that fails, then read
 * its recorded requests and toasts. The last one stubs the answers by path and covers how a
 * completion without an answer is judged by looking at the customer again.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { useMoveToPublicPool } from '@/qvapp-vrz/composables/useMoveToPublicPool'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { useAllocation } from '../allocationPopup/useAllocation'
import { addSuggestion, changePhaseUser, completePhone } from './actionSteps'

it.each<[string, string, () => unknown]>([
  ['a change of stage', 'v1/change-phase', () => changePhaseUser(['1'], 2, {})],
  ['an allocation', 'v1/assign', () => useAllocation().assign({ ids: ['1'] })],
  [
    'a move to the public pool',
    'v1/change-phase',
    () => {
      const { open, popup } = useMoveToPublicPool(() => {})
      void open({ oppId: '1' })
      return popup.onConfirm('无意向')
    },
  ],
])('says in plain words that %s got no answer', async (_, path, act) => {
  const backend = useBackend({
    [`POST /vazaviv-crm/crm/customer-center/app/${path}`]: new Error('request:fail Failed to fetch'),
  })
  onTestFinished(backend.end)
  await act()
  // One recorded request shows that the action was sent and not repeated; the last toast is the
  // one that stays on show.
  expect([backend.requests.length, backend.toasts.at(-1)]).toEqual([1, '网络开小差～'])
})

it.each([
  ['refused without a reason', { code: '500' }, '操作失败'],
  ['without an answer', new Error('request:fail'), '网络开小差～'],
])('says what became of a suggestion %s', async (_, answer, toast) => {
  const backend = useBackend({
    'POST /vazaviv-crm/crm/customer-center/app/v1/add-follow-suggestion': answer,
  })
  onTestFinished(backend.end)
  expect(await addSuggestion('1', '约周末复访')).toBe(false)
  expect(backend.toasts.at(-1)).toBe(toast)
})

// The card and merges decide together. '139****0001' doesn't contain the full number, so the third
// row is false; a refused look-up counts as done only where merges is true.
it.each([
  ['is made', { ifHidePhone: 0, phone: '13900000001' }, false, true],
  ['has merged two customers', failsWith('400'), true, true],
  ['never arrived', { ifHidePhone: 1, phone: '139****0001' }, true, false],
  ["never arrived, and the customer is somebody else's by now", failsWith('400'), false, false],
])('completes a number whose request without an answer %s', async (_, card, merges, isDone) => {
  onTestFinished(standIn('dialogs', { ask: async () => true }))
  answerWith({ '/complete-phone': failsWith('-88'), '/find-hidden-phone': merges, '/single-info': card })
  // completePhone rethrows when the change can't be confirmed, which counts as false here.
  const completed = completePhone({ oppId: '1', cusId: '2' }, '13900000001', {}).catch(() => false)
  expect(await completed).toBe(isDone)
  vi.restoreAllMocks()
})
