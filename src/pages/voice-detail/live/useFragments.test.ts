/*
 * Checks how the sound of a reception reaches the shared detail and how playback follows it. Each
 * test mounts a small app that provides the detail and sets up `useFragments` and `usePlayback` on
 * it, with a player made of spies. The server's answers are queued first, then a load or a command
 * consumes them, and the detail is read afterwards.
 */
import { createApp, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { getVisitFragments, type VisitAudioFragment } from '@/api/realTimeApi'
import { useBackend } from '@/qv-base/testing/backend'
import { provideVoiceDetail, type VoiceDetail } from '../context'
import { usePlayback } from '../usePlayback'
import { useFragments } from './useFragments'

// Vitest moves this above the imports, so `useFragments` already gets the mocked request.
vi.mock('@/api/realTimeApi')

/**
 * The id is also the minute, so it has to be one digit: piece '2' runs from 10:02:00 to 10:02:30.
 */
const piece = (id: string): VisitAudioFragment => ({
  fileId: { id, url: `/${id}.mp3` },
  startTime: `2026-03-01 10:0${id}:00`,
  endTime: `2026-03-01 10:0${id}:30`,
  duration: 30_000,
})

/**
 * All tests in the file share these spies, so look at the last call and not at the number of
 * calls.
 */
const player = { play: vi.fn(), pauseAudio: vi.fn(), seekTo: vi.fn(), setSpeed: vi.fn(), reset: vi.fn() }
function open() {
  let detail!: VoiceDetail
  let load!: ReturnType<typeof useFragments>
  createApp({
    setup() {
      // The detail must be provided before `useFragments` asks for it in the same setup.
      detail = provideVoiceDetail()
      load = useFragments(() => '601')
      detail.offer(usePlayback(ref(player)))
      return () => null
    },
  }).mount(document.createElement('div'))
  return { detail, load }
}
/**
 * Each character is one piece: '12' answers with pieces 1 and 2, and '' with an empty list. It
 * serves a single request.
 */
const answer = (ids: string) =>
  vi.mocked(getVisitFragments).mockResolvedValueOnce({ code: '0', msg: '', data: [...ids].map(piece) })

it('begins at the newest piece, whenever the first ones come, and stays there', async () => {
  const { detail, load } = open()
  const seen = []
  // The first piece arrives last, and an answer without any takes nothing back.
  for (const ids of ['', '12', '123', '0123', '']) {
    answer(ids)
    await load()
    const { activeAudioIndex, currentAudioFragment, audioInfo, audioIds } = detail
    seen.push([
      activeAudioIndex,
      currentAudioFragment?.fileId.id,
      audioInfo.durationInfo.duration,
      audioIds.length,
    ])
  }
  // Piece 2 stays current throughout. Its index moves from 1 to 2 when piece 0 arrives in front of
  // it, and the span grows from 10:01:00-10:02:30, 90 seconds, to 10:00:00-10:03:30, 210 seconds.
  expect(seen).toEqual([
    [0, undefined, undefined, 0],
    [1, '2', 90_000, 2],
    [1, '2', 150_000, 3],
    [2, '2', 210_000, 4],
    [2, '2', 210_000, 4],
  ])
  // The name keeps the start of piece 1, which was first when playback was set up, though piece 0
  // came later.
  expect(detail.audioInfo.audioName).toBe('录音20260301100100')
})

it('takes only pieces that can be played', async () => {
  const data = [
    piece('1'),
    { ...piece('2'), fileId: { id: '2', url: null } },
    { ...piece('3'), fileId: null },
  ]
  const backend = useBackend({ 'GET /vorane-audio/app/real/time/fragments': { data } })
  onTestFinished(backend.end)
  // The real request function runs against the test backend here, because leaving out pieces
  // without a file or an address happens before `useFragments` sees them.
  const api = await vi.importActual<typeof import('@/api/realTimeApi')>('@/api/realTimeApi')
  vi.mocked(getVisitFragments).mockImplementationOnce(api.getVisitFragments)
  const { detail, load } = open()
  await load()
  expect(detail.audioIds).toEqual(['1'])
})

it.each([
  ['a step', ({ commands }: VoiceDetail) => commands.checkRecord({ fileId: '3' })],
  ['its place in the list of all steps', ({ commands }: VoiceDetail) => commands.onPageChange(3)],
])('fetches the sound that has come since the last refresh, for %s', async (_, choose) => {
  const { detail, load } = open()
  detail.options = { sourceType: '4' }
  detail.offer({ fetchFragments: load })
  answer('12')
  await load()
  // Nothing loads this answer directly; the command has to fetch it when it does not find piece 3.
  answer('123')
  await choose(detail)
  expect([player.reset.mock.lastCall, detail.currentAudioFragment?.fileId.id]).toEqual([[2], '3'])
})

it('stays with a piece that was chosen while the one before was still being fetched', async () => {
  const { detail, load } = open()
  detail.options = { sourceType: '4' }
  detail.offer({ fetchFragments: load })
  answer('12')
  await load()
  // Holds the answer back until the test calls it. Both late commands wait on the same promise.
  let arrive = () => {}
  vi.mocked(getVisitFragments).mockReturnValue(
    new Promise(done => (arrive = () => done({ code: '0', msg: '', data: [...'123'].map(piece) }))),
  )
  const late = [detail.commands.checkRecord({ fileId: '3' }), detail.commands.onPageChange(3)]
  // Piece 1 is already loaded, so this choice finishes while the other two still wait.
  await detail.commands.checkRecord({ fileId: '1' })
  arrive()
  await Promise.all(late)
  // The late answer still adds its third piece to the list, but must not move playback away from
  // piece 1.
  expect([detail.audioIds.length, detail.currentAudioFragment?.fileId.id]).toEqual([3, '1'])
})
