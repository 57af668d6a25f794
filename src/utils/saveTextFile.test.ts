/*
 * Checks where `saveTextFile` puts a text on each platform, with the file and system modules
 * mocked. The mocked writes echo the path they get, so the returned address shows the folder that
 * was chosen.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import * as files from '@/platform/files'
import { systemInfo, type SystemInfo } from '@/platform/system'
import { saveTextFile } from './FileUtils'

vi.mock('@/platform/files')
vi.mock('@/platform/system')

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(files.writeFile).mockImplementation(async path => ({ path }) as files.FileInfo)
  vi.mocked(files.copyFile).mockImplementation(async (_, path) => ({ path }) as files.FileInfo)
  vi.mocked(files.openFile).mockResolvedValue()
})

// The slash in 'a/b.txt' must come out as an underscore, or it would name a folder. On iOS the
// file is opened instead, and no address comes back.
it.each([
  ['android', '14', false, 'Download/a_b.txt'],
  ['android', '14', true, '_downloads/a_b.txt'],
  ['android', '9', false, '_downloads/a_b.txt'],
  ['harmonyos', '12', false, '_downloads/a_b.txt'],
  ['ios', '17.1', false, undefined],
])('on %s %s (public folder fails: %s) the file goes to %s', async (platform, osVersion, fails, address) => {
  vi.mocked(systemInfo).mockReturnValue({ platform, osVersion } as SystemInfo)
  if (fails) vi.mocked(files.saveToDownloads).mockRejectedValue(new Error('full'))
  expect(await saveTextFile('a/b.txt', '您好')).toBe(address)
  expect(files.openFile).toHaveBeenCalledTimes(platform === 'ios' ? 1 : 0)
})
