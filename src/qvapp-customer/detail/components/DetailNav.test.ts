/*
 * Opens the menu of the navigation bar for a customer with both marks set and takes back one mark
 * per round, judging each by the toast that follows.
 */
import { afterAll, expect, it, onTestFinished } from 'vitest'
import { h, nextTick } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { openDetail } from '../testing'
import DetailNav from './DetailNav.vue'

const backend = useBackend()
afterAll(backend.end)

it('takes back either mark of a customer who is both followed and invalid', async () => {
  const { detail, root, close } = openDetail('?id=7', () => () => h(DetailNav))
  onTestFinished(close)
  for (const [action, toast] of [
    ['取消无效', '已取消无效'],
    ['关注客户', '已取消关注'],
  ]) {
    // Both marks are set again in each round, so the second does not depend on what the first
    // changed.
    detail.vorData = { vorId: '7', focus: 1, valid: 0, isFocusBtn: true, isValidBtn: true } as never
    await nextTick()
    root.querySelector<HTMLElement>('[aria-label="更多"]')!.click()
    await nextTick()
    const row = [...root.querySelectorAll('button')].find(one => one.textContent?.includes(action))
    row!.click()
    await expect.poll(() => backend.toasts.at(-1)).toBe(toast)
  }
})
