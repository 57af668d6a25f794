import { expect, it, vi } from 'vitest'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { robGuest } from './actionSteps'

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
