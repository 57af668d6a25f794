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
  const categories = [{ type: 'DEAL' }]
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
