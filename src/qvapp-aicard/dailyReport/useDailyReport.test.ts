/*
 * Races a reload of the daily report against the request that marks a visit as viewed, once for
 * each order of arrival. Two gates hold the responses back, so the test decides which one lands
 * first. In both orders the visit and the flag for the whole report must end up viewed.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { runHooks } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useDailyReport } from './useDailyReport'

function gate() {
  let open!: () => void
  return { passed: new Promise<void>(resolve => (open = resolve)), open: () => open() }
}

it.each(['after', 'before'])('keeps a visit viewed when an older reload arrives %s the mark', async order => {
  const [reload, mark] = [gate(), gate()]
  let isViewed = false
  let loads = 0
  const backend = useBackend({
    'GET /ai-voice/app/report/detail/7': async () => {
      const data = { visitDetailInfos: [{ visitInfo: { id: '1', ifAssist: isViewed } }] }
      // The data is built before this wait, so the second load brings the unviewed state however
      // late it is released. Other loads answer at once.
      if (++loads === 2) await reload.passed
      return { data }
    },
    'PUT /ai-voice/app/report/assist-visit': async () => {
      await mark.passed
      isViewed = true
      return {}
    },
  })
  onTestFinished(backend.end)
  const { page, result: report } = mountSetup(useDailyReport, '?reportId=7')
  await vi.waitUntil(() => report.visits.value.length)

  runHooks(page, 'show')
  const marking = report.approveVisit(report.visits.value[0])
  await vi.waitUntil(() => loads === 2)
  if (order === 'before') {
    reload.open()
    await vi.waitUntil(() => !report.report.loading)
  }
  mark.open()
  await marking
  reload.open()
  await vi.waitUntil(() => !report.report.loading)
  expect([report.visits.value[0].visitInfo.ifAssist, report.shown.allViewed]).toEqual([true, true])
})
