import { expect, it } from 'vitest'
import { errorText } from './syncTexts'

it.each([
  ['背板传输通道停止超时', '背板传输通道停止超时'],
  ['QuotaExceededError: the quota has been exceeded', '同步失败，请稍后重试'],
])('shows the failure "%s" as "%s"', (message, shown) => {
  expect(errorText({ code: 'FILE_WRITE_FAILED', message })).toBe(shown)
})
