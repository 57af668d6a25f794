import { expect, it, vi } from 'vitest'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { joinOnce } from './jointGroup'

it.each([
  ['who has joined', ['2', '3'], [['2', '3']]],
  ['but for one who has joined', ['2'], [['2', '3'], ['3']]],
])('after a lost answer sends nobody again %s', async (_, members, added) => {
  const sent = answerWith({
    '/group/add': vi.fn().mockImplementationOnce(failsWith('-88')),
    '/group/get': { follower: members.map(oppId => ({ oppId })) },
  })
  const join = joinOnce()
  const request = { masterOppId: '1', oppIds: ['2', '3'] }
  await join(request).catch(() => {})
  await join(request)
  expect(sent('/group/add').map(({ oppIds }) => oppIds)).toEqual(added)
})
