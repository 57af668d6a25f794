/*
 * Checks how picked files and stored records are judged by extension and size, and when the
 * watermark returns after a picker. The size cases sit right at the limits, and the watermark test
 * runs on fake timers.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { watermark } from '@/qv-base/utils/watermark'
import {
  documentFileGroups,
  fileSizeLimitText,
  getFileExtension,
  getRecordExtension,
  scheduleOverlayRestore,
  splitFilesByFormat,
  splitFilesBySize,
} from './selfCardEditMaterials'

afterEach(() => vi.useRealTimers())

// What follows the last dot isn't an extension in every name, as 'No.3a' and 'V2.0' show. A query
// is cut off, but the '#' in '3#楼' belongs to the name.
it.each([
  ['A.PDF', 'pdf'],
  ['a.docx?x=1#y', 'docx'],
  ['a.', ''],
  ['a', ''],
  ['3#楼价目表.xlsx', 'xlsx'],
  ['样板间 No.3a', ''],
  ['户型图V2.0', ''],
  ['讲稿.PPTX', 'pptx'],
  [undefined, ''],
])('finds the extension of %s', (name, extension) => expect(getFileExtension(name)).toBe(extension))

it('keeps the allowed kinds in their order', () => {
  const files = ['b.PDF', 'a.mp4', 'c.doc', 'd', 'e.'].map(name => ({ name }))
  // A group that doesn't exist must neither throw nor let more files through.
  const { validFiles, invalidFiles } = splitFilesByFormat(files, [...documentFileGroups, 'unknown'])
  expect([validFiles, invalidFiles].map(list => list.map(({ name }) => name))).toEqual([
    ['b.PDF', 'c.doc'],
    ['a.mp4', 'd', 'e.'],
  ])
})

// The limits are 500 × 1024 × 1024 bytes for videos and 50 × 1024 × 1024 for images, both
// inclusive. A missing, negative or unreadable size passes.
it.each([
  [{ name: 'a.mp4', size: 524_288_000 }, true],
  [{ name: 'a.mp4', size: 524_288_001 }, false],
  [{ name: 'a.png', fileSize: '52428801' }, false],
  [{ name: 'a.png', size: 52_428_800 }, true],
  [{ name: '航拍', fileType: 'video', size: 524_288_000 }, true],
  [{ name: 'a.png', size: -1 }, true],
  [{ name: 'a.png', size: 'big' }, true],
  [{ name: 'a.png' }, true],
])('lets %j pass: %s', (file, passes) =>
  expect(splitFilesBySize([file]).validFiles).toHaveLength(passes ? 1 : 0),
)

// A record's own extension beats the one in its name; `fileType` steps in when neither gives one.
it.each([
  [{ name: '价格表', fileExtension: '.XLSX' }, 'xlsx', '50M'],
  [{ name: '样板间.3d', fileExtension: 'mp4' }, 'mp4', '500M'],
  [{ name: '样板间 No.3a', fileType: 'video' }, 'video', '500M'],
])('reads the kind of %j', (file, extension, limit) =>
  expect([getRecordExtension(file), fileSizeLimitText(file)]).toEqual([extension, limit]),
)

it('shows the watermark again once, after the last picker', () => {
  vi.useFakeTimers()
  const show = vi.spyOn(watermark, 'show').mockImplementation(() => {})
  scheduleOverlayRestore(true)
  vi.advanceTimersByTime(400)
  // Restarts the wait of 500 ms: the first call would have fired 100 ms from here.
  scheduleOverlayRestore(true)
  vi.advanceTimersByTime(499)
  expect(show).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(show).toHaveBeenCalledOnce()
  scheduleOverlayRestore(false)
  vi.advanceTimersByTime(1000)
  expect(show).toHaveBeenCalledOnce()
})
