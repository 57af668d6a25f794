/*
 * Checks that a corrected service score reaches the kept overview even when the user leaves the
 * history before the reload ends. The simulated backend holds the reload's answer back, so the
 * step back falls between request and response.
 */
import { effectScope, nextTick, watchEffect } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useScoreViews } from './useScoreViews'

const flow = 'POST /ai-voice/visit-score/card/flow/list'
let backend: ReturnType<typeof useBackend>
const scope = effectScope()
beforeEach(() => (backend = useBackend({ [flow]: { data: { aiServiceScore: 80 } } })))
afterEach(() => backend.end())

it('shows a score that was corrected on the overview too, also when the user went back at once', async () => {
  const views = scope.run(() => useScoreViews(() => ({ visitId: '61' })))!
  let shown: number | undefined
  scope.run(() => watchEffect(() => (shown = views.state.value.data?.serviceScore)))
  views.open({ title: '服务分', targetType: '-1', serviceScore: 80 })
  views.open({ title: '服务分', targetType: '0' })
  await vi.waitFor(() => expect(views.state.value.status).toBe('ready'))

  let answer = (_: object) => {}
  // The promise stays open until answer is called below; the request itself is still recorded.
  backend.answers[flow] = () => new Promise(resolve => (answer = resolve))
  const reloaded = views.reqData()
  views.open()
  await nextTick()
  expect([views.request.value?.targetType, shown]).toEqual(['-1', 80])
  // One request came from opening the history, the second from reqData; the overview, opened with
  // its own figures, adds none.
  await vi.waitFor(() => expect(backend.requests).toHaveLength(2))
  answer({ data: { serviceScore: 95 } })
  await reloaded
  await nextTick()
  expect(shown).toBe(95)
  scope.stop()
})
