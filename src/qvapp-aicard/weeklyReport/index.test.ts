/*
 * Mounts the weekly and the management report against a stubbed backend whose stored section
 * choice is empty, then waits for a section's text to appear.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import ManagementReport from '../managePaper/managePaper.page.vue'
import WeeklyReport from './index.page.vue'

it.each([
  ['weekly', WeeklyReport],
  ['management', ManagementReport],
])('shows all sections of the %s report while none is chosen', async (_, report) => {
  // Both preference routes answer with this empty choice, so one test body serves either page.
  const none = { data: { select: [] } }
  const backend = useBackend({
    'GET /ai-voice/app/report/mange/preference-config': none,
    'GET /ai-voice/app/report/get-preference-config': none,
    'GET /ai-voice/app/report/mange/detail': { data: { estateName: '云栖' } },
  })
  onTestFinished(backend.end)
  const { root } = mount(report, {}, '?reportId=7')
  await expect.poll(() => root.textContent).toContain('来访客户')
})
