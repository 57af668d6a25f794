import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'

/**
 * vi.mock moves above the other statements, so the array that its factory uses must be hoisted
 * too.
 */
const toasts = vi.hoisted(() => [] as string[])
vi.mock('@/platform/dialogs', () => ({
  showToast: ({ title }: { title: string }) => toasts.push(title),
}))
const { useSmsCode } = await import('./useSmsCode')

beforeEach(() => {
  toasts.length = 0
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

const setUp = (
  phone: string,
  request = vi.fn(async () => ({ code: '0', data: { token: 't1' }, msg: '' })),
) => ({
  request,
  ...effectScope().run(() => useSmsCode(() => phone, request))!,
})

it('sends the number without blanks, keeps the token and frees the button after 59 s', async () => {
  const { request, getCode, codeText, token } = setUp('138 0000 0001')
  // The second call comes before the first is answered, so isSendIng turns it away.
  await Promise.all([getCode(), getCode()])
  expect(request.mock.calls).toEqual([['13800000001']])
  expect([token.value, codeText.value]).toEqual(['t1', '59s 后重新获取'])
  // 58 ticks take 59 down to 1, which still blocks a call; one more makes it idle.
  vi.advanceTimersByTime(58_000)
  await getCode()
  expect([request.mock.calls.length, codeText.value]).toEqual([1, '1s 后重新获取'])
  vi.advanceTimersByTime(1000)
  expect(codeText.value).toBe('获取验证码')
})

it('stays ready after a wrong number or a refusal', async () => {
  const wrong = setUp('123')
  await wrong.getCode()
  expect([wrong.request.mock.calls.length, toasts]).toEqual([0, ['手机号格式错误']])
  const refused = setUp('13800000001', vi.fn().mockRejectedValue({ code: '400' }))
  await refused.getCode()
  expect([refused.isSendIng.value, refused.codeText.value, refused.token.value]).toEqual([
    false,
    '获取验证码',
    '',
  ])
})
