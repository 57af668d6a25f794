/*
 * Mounts the recording card's composable under a real stage and a page marked as shown, then
 * drives it with fake timers and a fake backend. The tests change the backend's answer, advance
 * the clock in polling steps and read the banner, the request count and the calls to the page's
 * commands.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, reactive, type App } from 'vue'
import { pageKey } from '@/platform/pages/hooks'
import { makePage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { provideDetail } from '../context'
import { provideStage, type Stage } from './stage'
import { useCommunication } from './useCommunication'

const text = 'GET /customer/customer/detail/audio-special-text'
let backend: ReturnType<typeof useBackend>
let card: ReturnType<typeof useCommunication>
let refreshCustomerDetail: ReturnType<typeof vi.fn>
const openRecordTryPop = vi.fn()
let app: App

beforeEach(() => {
  vi.useFakeTimers()
  backend = useBackend({ [text]: { data: { virtuallyAudioStatus: 'IN_SERVICE' } } })
  const page = makePage('/qvapp-customer/detail/index')
  page.shown.value = true
  const track = { key: '', label: '', sourceKey: 'visit', id: '6' }
  const Card = {
    setup() {
      card = useCommunication(() => track)
      return () => null
    },
  }
  app = createApp({
    setup() {
      const { refreshCards } = provideStage(reactive({ virtualId: '8', visitDetail: {} }) as unknown as Stage)
      // The mock still runs the real `refreshCards`. Without it, a changed state would never be
      // reloaded into the card, and the banner would stay as it was.
      refreshCustomerDetail = vi.fn(refreshCards)
      provideDetail().offer({ refreshCustomerDetail, openRecordTryPop } as object)
      return () => h(Card)
    },
  })
  app.provide(pageKey, page).mount(document.createElement('div'))
})
afterEach(() => {
  app.unmount()
  backend.end()
  vi.useRealTimers()
})

// Each round is one poll. The same state asks for no page refresh, a new one asks for one, and a
// duration of 120,000 ms under an unchanged state updates the text alone. Hence the counts 0, 1,
// 1, 2.
it('follows a recording until it has been uploaded', async () => {
  const states = []
  for (const data of [
    { virtuallyAudioStatus: 'IN_SERVICE' },
    { virtuallyAudioStatus: 'IN_SYNC' },
    { virtuallyAudioStatus: 'IN_SYNC', audioDuration: 120_000 },
    { virtuallyAudioStatus: 'DONE' },
  ]) {
    backend.answers[text] = { data }
    await vi.advanceTimersByTimeAsync(10_000)
    const { mode, desc } = card.banner.value
    states.push([mode, desc, refreshCustomerDetail.mock.calls.length])
  }
  expect(states).toEqual([
    ['IN_SERVICE', '当前仍在接待流程中', 0],
    ['IN_SYNC', '', 1],
    ['IN_SYNC', '已上传2分钟', 1],
    ['bind', undefined, 2],
  ])
  // `DONE` ends the polling, so a further minute adds no request.
  const asked = backend.requests.length
  await vi.advanceTimersByTimeAsync(60_000)
  expect(backend.requests).toHaveLength(asked)
})

// Three requests are the first load and the polls at 10 and 20 seconds. The failed polls neither
// change the banner nor show a toast.
it('keeps its state quietly while the service fails', async () => {
  await vi.advanceTimersByTimeAsync(0)
  backend.answers[text] = { code: '500', msg: '服务繁忙' }
  await vi.advanceTimersByTimeAsync(20_000)
  expect([backend.requests.length, card.banner.value.mode, backend.toasts]).toEqual([3, 'IN_SERVICE', []])
})

// The answer has no `virtuallyVisitId`, so the stage's `8` is passed on.
it('matches the reception again that the visit names, where its recording names none', async () => {
  await vi.advanceTimersByTimeAsync(0)
  card.openRecordTry()
  expect(openRecordTryPop.mock.lastCall![0]).toBe('8')
})
