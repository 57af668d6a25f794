/*
 * Checks when a consultant counts as foreign to the customer on the older detail page.
 */
import { expect, it } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { useOlderDetail } from './useOlderDetail'

// The customer's `saleId` is the number 79 and the user's ids are strings. The second row falls
// back to `userId`, and the third shows that `saleUserId` wins over a matching `userId`.
it.each([
  [{ userId: '61', saleUserId: '79' }, false],
  [{ userId: '79' }, false],
  [{ userId: '79', saleUserId: '61' }, true],
])('compares the customer’s consultant 79 with the user %o', async (user, isForeign) => {
  saveAuthConfig({ user: { ...user, currentRoleCode: 'ZYGW' } as any })
  answerWith({ '/userDetails': { oppId: '5', saleId: 79 } })
  const { result: detail } = mountSetup(useOlderDetail)
  await detail.customer.load({ oppId: '5' })
  expect(detail.isForeign).toBe(isForeign)
})
