import { expect, it, vi } from 'vitest'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'
import { customerRecorderManager as recorder, type RecordingResult } from '@/utils/customerRecorderManager'
import { recordStore, restorePhoneRecord, stopRecord } from './recordStore'
import { userRecord } from './userRecord'

let userId = 'a'
vi.mock('@/qv-base/utils/sliceFile')
vi.mock('@/qv-base/utils/store', async original => ({
  ...(await original<object>()),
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
    userRecord.set('recordInterrupted', 'a', true)
    restorePhoneRecord()
    let handOver: ((result: RecordingResult) => void) | undefined
    vi.spyOn(recorder, 'stopForUpload').mockImplementation(callback => (handOver = callback))
    stopRecord()
    userId = 'b'
    show()
    handOver!({ tempFilePath: '/a.mp3', duration: 9, fileSize: 9 } as RecordingResult)
    expect(uploadFileInParts).not.toHaveBeenCalled()
    restorePhoneRecord()
    expect(recordStore).toMatchObject({ isUpload: false, recordInterrupted: false })
    expect(userRecord.get('pendingRecordFile', 'a')).toBe('/a.mp3')
    expect(userRecord.get('pendingRecordFile', 'b')).toBeUndefined()
  },
)
