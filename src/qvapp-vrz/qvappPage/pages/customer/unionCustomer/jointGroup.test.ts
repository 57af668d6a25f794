import { expect, it, vi } from 'vitest'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { joinOnce } from './jointGroup'

it.each([
  ['has joined', ['2', '3'], 1],
  ['is still missing', ['2'], 2],
])('after a lost answer sends the customers again unless each %s', async (_, members, times) => {
  const sent = answerWith({
    '/group/add': vi.fn().mockImplementationOnce(failsWith('-88')),
    '/group/get': { follower: members.map(oppId => ({ oppId })) },
  })
  const join = joinOnce()
  const request = { masterOppId: '1', oppIds: ['2', '3'] }
  await join(request).catch(() => {})
  await join(request)
  expect(sent('/group/add')).toHaveLength(times)
})
