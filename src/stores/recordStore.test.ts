/*
 * Checks that a phone recording stays with the user who made it and that a missing file doesn't
 * block the next one. The state of `recordStore` lives in its module and carries over between
 * tests, so each switches to another user, for whom `restorePhoneRecord` loads anew.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { showToast } from '@/platform/dialogs'
import { PhoneError, standIn } from '@/platform/phone'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'
import { customerRecorderManager as recorder, type RecordingResult } from '@/utils/customerRecorderManager'
import { isPhoneRecordBusy, recordStore, restorePhoneRecord, stopRecord } from './recordStore'
import { userRecord } from './userRecord'

let userId = 'a'
vi.mock('@/platform/dialogs')
vi.mock('@/qv-base/utils/sliceFile')
vi.mock('@/qv-base/utils/store', async original => ({
  ...(await original<object>()),
  // Read at each call, so assigning `userId` signs another user in.
  getLoginInfoSync: () => ({ userinfo: { id: userId } }),
}))

it.each([
  ['shows the recorder again', () => restorePhoneRecord()],
  ['is still on the login page', () => {}],
])(
  'leaves an interrupted recording to its user when the phone hands it over while the next one %s',
  (_, show) => {
    localStorage.clear()
    userId = 'a'
    // Interrupted but without a file, so `stopRecord` has to ask the recorder for it.
    userRecord.set('recordInterrupted', 'a', true)
    restorePhoneRecord()
    let handOver: ((result: RecordingResult) => void) | undefined
    // Keeps the callback, so that the file arrives after the change of user.
    vi.spyOn(recorder, 'stopForUpload').mockImplementation(callback => (handOver = callback))
    stopRecord()
    userId = 'b'
    show()
    handOver!({ tempFilePath: '/a.mp3', duration: 9, fileSize: 9 } as RecordingResult)
    expect(uploadFileInParts).not.toHaveBeenCalled()
    restorePhoneRecord()
    expect(recordStore).toMatchObject({ isUpload: false, recordInterrupted: false })
    // The file is noted for the user who recorded it, whichever user the store had loaded when it
    // came.
    expect(userRecord.get('pendingRecordFile', 'a')).toBe('/a.mp3')
    expect(userRecord.get('pendingRecordFile', 'b')).toBeUndefined()
  },
)

it('lets the next recording begin when the phone has deleted the one that waited for its upload', async () => {
  const { uploadFileInParts: upload } =
    await vi.importActual<typeof import('@/qv-base/utils/sliceFile')>('@/qv-base/utils/sliceFile')
  // The real upload runs here, so the missing file is found the way it is in use.
  vi.mocked(uploadFileInParts).mockImplementation(upload)
  const putBack = standIn('files', {
    fileInfo: () => Promise.reject(new PhoneError('notFound', '')),
  })
  onTestFinished(putBack)
  userId = 'c'
  userRecord.set('pendingRecordFile', 'c', '_doc/recordings/1.mp3')
  restorePhoneRecord()
  stopRecord()
  // `stopRecord` doesn't return the upload's promise, so the test waits for the state to clear.
  await vi.waitFor(() => expect(isPhoneRecordBusy()).toBe(false))
  expect(showToast).toHaveBeenLastCalledWith({ title: '录音文件已不存在，无法上传', mask: true })
})
