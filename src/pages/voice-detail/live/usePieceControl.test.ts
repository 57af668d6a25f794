/*
 * Checks that a slow load cannot take playback back from a newer choice. The control is mounted
 * without the recording page beneath it, so it drives the spy player itself.
 */
import { ref } from 'vue'
import { expect, it, vi } from 'vitest'
import type { RealTimeRecordStep, VisitAudioFragment } from '@/api/realTimeApi'
import { mountSetup } from '@/qv-base/testing/mount'
import { usePieceControl } from './usePieceControl'

const pieceOf = (id: string) => ({ fileId: { id }, startTime: id }) as VisitAudioFragment
const stepOf = (fileId: string) => ({ fileId, startTime: fileId }) as RealTimeRecordStep

it('plays the step that was chosen last, though the sound of the one before comes later', async () => {
  const player = { play: vi.fn(), pauseAudio: vi.fn(), seekTo: vi.fn(), setSpeed: vi.fn(), reset: vi.fn() }
  const pieces = ref([pieceOf('1')])
  // Replaced by the resolver once a load begins, so the test decides when the sound arrives.
  let arrive = () => {}
  const load = () => new Promise<void>(done => (arrive = done))
  const { result: control } = mountSetup(() => usePieceControl(pieces, load, ref(player)))
  const late = control.choose(stepOf('2'))
  await control.choose(stepOf('1'))
  pieces.value = [pieceOf('1'), pieceOf('2')]
  arrive()
  await late
  // Only step 1 at index 0 was played; step 2 gave way although its piece had come by then.
  expect(player.reset.mock.calls).toEqual([[0]])
})
