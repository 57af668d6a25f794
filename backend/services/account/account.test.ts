// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import account, { smsCode } from './account'

it('lets nobody sign in with an account that was deregistered', async () => {
  const { ask, as } = backendOf(account)
  const { id, phone } = world.people.byPhone('13800000002')!
  const headers = as(id)
  // The answer carries the token that the next call sends back with the code.
  const { data } = await ask('POST /auth/pre-deregister', { phone }, headers)
  expect(await ask('POST /auth/deregister', { ...data, code: smsCode }, headers)).toMatchObject({ code: '0' })
  // Asked without headers, as at sign-in: accountOf now finds the id in the closed set and
  // refuses.
  expect((await ask('POST /auth/verificationCode', { username: phone })).msg).toBe('账号不存在')
})
