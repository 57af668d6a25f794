import { expect, it, onTestFinished, vi } from 'vitest'
import { isOk } from '@/qv-base/http/http'
import { useBackend } from '@/qv-base/testing/backend'
import { useMoveToPublicPool } from '@/qvapp-vrz/composables/useMoveToPublicPool'
import { formatDate } from '@/utils/date'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { useAllocation } from '../allocationPopup/useAllocation'
import { addSuggestion, changePhaseUser, completePhone, robGuest, sendStage } from './actionSteps'

vi.mock('@/vorenza/qv-base/utils/gutils', async original => ({
  ...(await original<object>()),
  getSaleUserId: () => '5',
}))

it.each([
  ['is the own customer by now', { saleId: 5 }, 1],
  ['belongs to a colleague', { saleId: 6 }, 2],
  ['may not be looked at in the pool', failsWith('403'), 2],
])('after a lost answer a customer who %s is grabbed again or not', async (_, customer, times) => {
  const assign = vi.fn().mockImplementationOnce(failsWith('-88'))
  const sent = answerWith({ '/com/v1/assign': assign, '/single-info': customer })
  await robGuest({ oppId: '1' }).catch(() => {})
  const reloadedCard = { oppId: '1', poolDays: 3 }
  expect(await robGuest(reloadedCard)).toBe(true)
  vi.restoreAllMocks()
  expect(sent('/com/v1/assign')).toHaveLength(times)
})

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
  expect([backend.requests.length, backend.toasts.at(-1)]).toEqual([1, '网络开小差～'])
})

// The server has done it, and refuses to do it twice.
it.each<[string, string, object, () => unknown]>([
  ['a customer in the dustbin', '/change-phase', { cusStage: 2 }, () => changePhaseUser(['7'], 2, {})],
  [
    'a customer in the pool whose card is closed to the consultant',
    '/change-phase',
    failsWith('400'),
    () =>
      sendStage({
        oppIds: ['8'],
        cusStage: 0,
        recyclingType: '手动移入',
        backReasonDetail: '无意向',
      }).then(({ code }) => isOk(code)),
  ],
  [
    'a completed number',
    '/complete-phone',
    { ifHidePhone: 0, phone: '13900000001' },
    () => completePhone({ oppId: '1', cusId: '2' }, '13900000001', {}).catch(() => {}),
  ],
  [
    'a suggestion',
    '/add-follow-suggestion',
    {},
    () => addSuggestion({ oppId: '1', suggestionContent: '约周末复访' }).catch(() => {}),
  ],
])('counts %s as done after a lost answer', async (_, path, card, act) => {
  const locusTime = formatDate(Date.now())
  const sent = answerWith({
    [path]: failsWith('-88'),
    '/find-hidden-phone': false,
    '/single-info': card,
    '/back-reason-log': { backReasonDetail: '无意向' },
    '/locus': { data: [{ locusTime, locusDesc: '江思琪：约周末复访' }] },
  })
  const first = await Promise.resolve(act()).catch(() => undefined)
  const second = await act()
  vi.restoreAllMocks()
  expect([!!first, second, sent(path).length]).toEqual([false, true, 1])
})
