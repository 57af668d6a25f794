/*
 * Mounts the journey with a `request` of the test's own and works it through taps as a user would.
 * One test follows a chip to the event that the parent hears. The other reads the journey twice
 * and compares the selected entry and the scroll position.
 */
import { nextTick } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import CustomerTravel from './CustomerTravel.vue'

const detail = 'GET /ai-voice/app/virtually/visit/virtually-visit-detail'

it('names the reception that waits for its recording', async () => {
  // The detail itself does not carry the reception's id.
  const backend = useBackend({ [detail]: { data: { serviceStatus: 20, visit: { id: '61' } } } })
  // `NO_AUDIO` with a reason and no `audioIds` gives the chip that is tapped below. The expected
  // '81' can only come from here, as the detail answers with the visit's '61' alone.
  const virtuallyVisitInfo = {
    id: '81',
    serviceStatus: -1,
    audioStatus: 'NO_AUDIO',
    abnormalAudioReason: 'VISIT_NO_IN_TIME',
  }
  const visit = { visitId: '61', visitTime: '2026-12-26 09:00:00', visitTimes: 1, virtuallyVisitInfo }
  const request = async () => ({ data: [{ type: 'aivoice', visit }] })
  const onOpenLastVisitBindPop = vi.fn()
  onTestFinished(backend.end)
  const { tap } = mount(CustomerTravel, { vorId: '1', request, onOpenLastVisitBindPop })
  await tap('无录音')
  await vi.waitUntil(() => onOpenLastVisitBindPop.mock.calls.length)
  expect(onOpenLastVisitBindPop.mock.calls[0][0]).toMatchObject({ virtuallyVisitId: '81' })
})

it.each([
  ['stays with the chosen reception', '05/01', [0, 0]],
  ['moves on to a new reception while none was chosen', '', [2, 300]],
])('%s when the journey is read again', async (_, chosen, expected) => {
  // `request` maps this array anew on each call, so the later push changes what the second reading
  // returns.
  const days = ['2024-05-01', '2024-05-02']
  const request = async () => ({ data: days.map(visitTime => ({ type: 'aivoice', visit: { visitTime } })) })
  const { root, tap, view } = mount(CustomerTravel, { vorId: '1', request })
  await vi.waitUntil(() => root.querySelector('ol'))
  const strip = root.querySelector('ol')!
  // A fixed width makes the scrolling measurable: moving to the end sets `scrollLeft` to 300,
  // staying leaves it at 0.
  Object.defineProperty(strip, 'scrollWidth', { value: 300 })
  if (chosen) await tap(chosen)
  days.push('2024-05-03')
  await (view as unknown as { reflash(): Promise<unknown> }).reflash()
  await nextTick()
  // Entries are counted from 0, so index 2 is the day added last.
  const entries = [...root.querySelectorAll('[aria-pressed]')]
  const selected = entries.findIndex(entry => entry.getAttribute('aria-pressed') === 'true')
  expect([selected, strip.scrollLeft]).toEqual(expected)
})
