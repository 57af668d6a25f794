/*
 * Checks that a follow-up time sent in milliseconds is shown as a date and time.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import FollowRecords from './FollowRecords.vue'

it('shows follow-ups whose time comes as a number', async () => {
  // Built from local parts, so the expected text holds in every time zone. Months count from 0, so
  // 2 is March.
  const followTime = new Date(2025, 2, 5, 9, 30).getTime()
  answerWith({ '/followHistory': { followList: [{ saleName: '许诺', followTime }] } })
  const { root } = mount(FollowRecords, { crmUserInfo: {} })
  await expect.poll(() => root.textContent).toContain('许诺2025-03-05 09:30')
})
