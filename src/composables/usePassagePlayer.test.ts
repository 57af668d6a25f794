/*
 * Feeds file lengths by hand into `usePassagePlayer` through a stubbed `Audio`, and checks the
 * total it adds up.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standInPlayer } from '@/platform/audio/testPlayer'
import { mountSetup } from '@/qv-base/testing/mount'
import { usePassagePlayer } from './usePassagePlayer'

it('knows the length of a recording in several files before it has come to the last one', () => {
  const { restore } = standInPlayer()
  const files: HTMLAudioElement[] = []
  vi.stubGlobal('Audio', function (this: HTMLAudioElement) {
    files.push(this)
  })
  onTestFinished(() => {
    vi.unstubAllGlobals()
    restore()
  })
  // Milliseconds: until metadata arrives these count as 0, 0.005 and 4 seconds.
  const fragments = [{ url: 'a' }, { url: 'b', duration: 5 }, { url: 'c', duration: 4000 }]
  const { length } = mountSetup(() => usePassagePlayer(() => ({ fragments }))).result
  for (const [at, duration] of [3, 5, NaN].entries()) {
    Object.assign(files[at], { duration })
    files[at].onloadedmetadata!(new Event('loadedmetadata'))
  }
  // 3 + 5 from the files, plus the recorded 4, which NaN doesn't overwrite.
  expect(length.value).toBe(12)
})
