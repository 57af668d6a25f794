/*
 * Checks that `joinGroup` judges a lost answer by the group's actual members.
 */
import { expect, it } from 'vitest'
import { answerWith, failsWith } from '@/qvapp-vrz/testing/answerWith'
import { joinGroup } from './jointGroup'

// Customers 2 and 3 are requested. If the group lists just 2, the original error is thrown again,
// which the test turns into false.
it.each([
  ['all have joined', ['2', '3'], true],
  ['one is missing', ['2'], false],
])('after a lost answer counts customers as joined when %s', async (_, members, isDone) => {
  answerWith({
    '/group/add': failsWith('-88'),
    '/group/get': { follower: members.map(oppId => ({ oppId })) },
  })
  const joined = joinGroup({ masterOppId: '1', oppIds: ['2', '3'] }).then(
    () => true,
    () => false,
  )
  expect(await joined).toBe(isDone)
})
