/*
 * Checks which capability the composable offers and which category it picks. The functions that
 * turn answers into states are mocked, so the tests set those states directly and the raw answers
 * can stay empty. What remains under test is how the two loads and the category choice work
 * together.
 */
import { expect, it, vi } from 'vitest'
import { getStaffCapability, getStaffDealCapability } from '@/api/staff-center-api'
import { applyCapabilityAnswer, applyDealCapabilityAnswer } from '../utils/capability'
import { useCapability } from './useCapability'

vi.mock('@/api/staff-center-api')
vi.mock('../utils/capability')

it.each([
  ['first', ['loadDeal', 'loadCommunication']],
  ['last', ['loadCommunication', 'loadDeal']],
] as const)('offers no disabled deal capability when that answers %s', async (_, order) => {
  vi.mocked(getStaffCapability).mockResolvedValue({ data: {} } as never)
  vi.mocked(getStaffDealCapability).mockResolvedValue({ data: {} } as never)
  // A DEAL category in the communication answer would by itself offer the deal tab, so the
  // disabled deal answer has to win whether it comes before or after.
  const categories = [{ type: 'DEAL', items: [] }]
  vi.mocked(applyCapabilityAnswer).mockImplementation(
    state => ({ ...state, status: 'READY', data: { categories } }) as never,
  )
  vi.mocked(applyDealCapabilityAnswer).mockImplementation(
    state => ({ ...state, status: 'DISABLED', data: {} }) as never,
  )
  const capability = useCapability(
    () => '5',
    () => ({ period: 'MONTH' }),
  )
  for (const load of order) await capability[load]()
  expect(capability.isDealOffered.value).toBe(false)
})

it('shows the scores that a clinic sends after a category without any', async () => {
  vi.mocked(getStaffCapability).mockResolvedValue({ data: {} } as never)
  const scored = { type: 'COMMUNICATION', items: [{ code: 'need', maxScore: 10 }] }
  // Both entries have the same type; the first has no maximum score, so the second must be picked.
  const categories = [{ type: 'COMMUNICATION', items: [{ code: 'need', maxScore: null }] }, scored]
  vi.mocked(applyCapabilityAnswer).mockImplementation(state => ({ ...state, data: { categories } }) as never)
  const { categoryOf, loadCommunication } = useCapability(
    () => '5',
    () => ({ period: 'MONTH' }),
  )
  await loadCommunication()
  expect(categoryOf('COMMUNICATION')).toEqual(scored)
})
