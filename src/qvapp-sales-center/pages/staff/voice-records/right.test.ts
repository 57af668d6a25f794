/*
 * Checks that the voice records page reads the user's right again on a pull-down. The first info
 * answer denies it and the page says so; the test then grants it and reloads.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import VoiceRecords from './index.page.vue'

it('shows the records on a pull-down once the user may see them', async () => {
  const staff = '/staff/app/sales-center/staff/5/detail'
  const backend = useBackend()
  const info = (canViewHistoryAndRecords: boolean) => ({ data: { canViewHistoryAndRecords } })
  const sessions = [{ sessionId: '7', creatorName: '许诺' }]
  backend.answers[`GET ${staff}/info`] = info(false)
  backend.answers[`POST ${staff}/voice-sessions/page`] = { data: { items: sessions, hasMore: false } }
  onTestFinished(backend.end)
  const { page, root } = mount(VoiceRecords, {}, '?targetUserId=5')
  await expect.poll(() => root.textContent, { message: backend.paths().join() }).toContain('暂无权限')
  // The session list was available from the start, so only the changed right can bring the name
  // into view.
  backend.answers[`GET ${staff}/info`] = info(true)
  await page.hooks.pullDown[0]()
  await expect.poll(() => root.textContent).toContain('许诺')
})
