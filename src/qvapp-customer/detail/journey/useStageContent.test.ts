/*
 * Checks how the stage's content follows the customer's last reception and which recording it
 * keeps for a visit. Each test opens a detail page, fills the track options by hand instead of
 * loading them, and selects a track, which starts the loads. The first two use fake timers to step
 * through the polling, and the last one waits for a real answer.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { openDetail } from '../testing'
import { useStageContent } from './useStageContent'
import { useTracks } from './useTracks'

// The last visit is `8` while `7` is on screen, so the header's poll asks for `8` alone. As long
// as the answer equals the header's `IN_SYNC`, the page is not refreshed.
it('renews the state in the header once it changes, also while the journey shows another visit', async () => {
  vi.useFakeTimers()
  const text = 'GET /customer/customer/detail/audio-special-text'
  const backend = useBackend({ [text]: { data: { virtuallyAudioStatus: 'IN_SYNC' } } })
  // This mock does not update `vorData`, so the header keeps `IN_SYNC` and goes on differing from
  // the service.
  const refreshCustomerDetail = vi.fn(async () => {})
  let tracks!: ReturnType<typeof useTracks>
  const page = openDetail('', detail => {
    detail.offer({ refreshCustomerDetail, getRunningReception: () => undefined })
    detail.vorData = { vorId: '1', aiVoiceStatus: 'IN_SYNC' }
    tracks = useTracks(
      () => '1',
      () => {},
    )
    useStageContent(tracks)
  })
  onTestFinished(() => {
    page.close()
    backend.end()
    vi.useRealTimers()
  })
  const asked = () => backend.requests.filter(({ path }) => path.includes('audio-special-text'))
  page.show()
  tracks.trackOptions.value = ['7', '8'].map(virtuallyVisitId => ({
    key: virtuallyVisitId,
    label: '',
    sourceKey: 'visit',
    virtuallyVisitId,
  }))
  tracks.activeTrackKey.value = '7'

  await vi.advanceTimersByTimeAsync(10_000)
  expect(asked().map(({ data }) => data.id)).toEqual(['8'])
  expect(refreshCustomerDetail).not.toHaveBeenCalled()

  backend.answers[text] = { data: { virtuallyAudioStatus: 'DONE' } }
  // Three more polls all answer `DONE`, yet the page refreshes once, because the state has been
  // seen by then.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(refreshCustomerDetail).toHaveBeenCalledOnce()

  // The visit's own card does it now.
  const before = asked().length
  // With `8` on screen the last visit's virtual id equals the stage's. The header's poll gets an
  // empty id and stops.
  tracks.activeTrackKey.value = '8'
  await vi.advanceTimersByTimeAsync(30_000)
  expect(asked()).toHaveLength(before)
})

// The tracks carry no `virtuallyVisitId`, so the poll by reception has no id to ask for. The
// customer's record is polled instead, and its `aiVoiceStatus` is compared with the one the page
// holds.
it("asks for the customer's state after a reception at a clinic, whose visits have none", async () => {
  vi.useFakeTimers()
  const record = 'GET /customer/customer/detail/1'
  const backend = useBackend({ [record]: { data: { vorId: '1', aiVoiceStatus: 'IN_SYNC' } } })
  const refreshCustomerDetail = vi.fn(async () => {})
  let stage!: ReturnType<typeof useStageContent>['stage']
  const page = openDetail('', detail => {
    detail.offer({ refreshCustomerDetail, getRunningReception: () => undefined })
    Object.assign(detail, { vorId: '1', vorData: { vorId: '1', aiVoiceStatus: 'IN_SYNC' } })
    const tracks = useTracks(
      () => '1',
      () => {},
    )
    stage = useStageContent(tracks).stage
    tracks.trackOptions.value = ['7', '8'].map(key => ({ key, label: '', sourceKey: 'medical_beauty' }))
    tracks.activeTrackKey.value = '8'
  })
  onTestFinished(() => {
    page.close()
    backend.end()
    vi.useRealTimers()
  })
  page.show()
  // The active track is also the last visit, so the stage passes the header's state on.
  expect(stage.lastReceptionState).toBe('IN_SYNC')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(refreshCustomerDetail).not.toHaveBeenCalled()
  // From `IN_SYNC` to `UN_KNOW` is a change, so the next poll refreshes the page.
  backend.answers[record] = { data: { vorId: '1', aiVoiceStatus: 'UN_KNOW' } }
  await vi.advanceTimersByTimeAsync(10_000)
  expect(refreshCustomerDetail).toHaveBeenCalledOnce()
})

// `null`, an empty string and an empty list all count as naming no recording, so the track's `7`
// stays. A real id such as `8` replaces it.
it.each([
  [null, '7'],
  ['', '7'],
  [[], '7'],
  ['8', '8'],
])('keeps the recording of a track whose visit names %j', async (longAudioId, expected) => {
  const backend = useBackend({ 'GET /ai-voice/app/visit/3': { data: { visit: { id: '3' }, longAudioId } } })
  let stage!: ReturnType<typeof useStageContent>['stage']
  const page = openDetail('', detail => {
    detail.offer({ getRunningReception: () => undefined })
    const tracks = useTracks(
      () => '1',
      () => {},
    )
    stage = useStageContent(tracks).stage
    tracks.trackOptions.value = [{ key: 'v', id: '3', label: '', sourceKey: 'interview', longAudioId: '7' }]
    tracks.activeTrackKey.value = 'v'
  })
  onTestFinished(() => {
    page.close()
    backend.end()
  })
  // The detail is an empty object until the answer arrives, so the recording is compared only
  // after `visit` appears.
  await vi.waitFor(() => expect(stage.visitDetail.visit).toBeDefined())
  expect(stage.visitDetail.longAudioId).toBe(expected)
})
