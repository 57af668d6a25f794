/*
 * Binds the interface the sync works against to the app's platform, API and store functions. Most
 * members are passed through as they are; the wrappers turn ids into text, keep requests quiet and
 * rename arguments. It holds no state, so platform, user and project are read anew at each call.
 */
import { createRecordingAudio, fetchManagerTenantDeviceList } from '@/api/badgeSyncApi'
import { backPanel } from '@/platform/backPanel'
import { fileInfo, filesIn, readFile, removeFile } from '@/platform/files'
import { logNote, reportError } from '@/platform/log'
import { canReachInternet, isWlanOn, onNetworkChange, systemInfo } from '@/platform/system'
import { completePartUpload, preparePartUpload, sendPart } from '@/qv-base/utils/partUpload'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'
import {
  addEstateChangeListener,
  getEstateInfoSync,
  getUserInfoSync,
  isUserLoginAndEstateReady,
} from '@/qv-base/utils/store'
import type { SyncPhone } from './phone'

/** The sync runs by itself: none of its requests may disturb a person. */
const silent = { isShowToast: 'none' } as const
const partTries = 3

export const realPhone: SyncPhone = {
  clock: {
    now: Date.now,
    // Passed bare, the timer functions would be called with the clock as their this, which
    // browsers refuse.
    setTimeout: (work, ms) => setTimeout(work, ms),
    clearTimeout: timer => clearTimeout(timer as number),
  },
  platform: () => systemInfo().platform,
  panel: backPanel,
  files: { fileInfo, readFile, removeFile, filesIn },
  isWlanOn,
  canReachInternet,
  onNetworkChange,
  // Ids become text here, so that strict comparisons such as the one with a recovery's estateId do
  // not depend on the stored type.
  owner: () =>
    isUserLoginAndEstateReady()
      ? { userId: String(getUserInfoSync().id), estateId: String(getEstateInfoSync().id) }
      : undefined,
  // A side without a project is told as an empty string, not as the text "undefined".
  onProjectChange: listener =>
    addEstateChangeListener(({ previousEstateInfo, currentEstateInfo }) =>
      listener(String(previousEstateInfo.id ?? ''), String(currentEstateInfo.id ?? '')),
    ),
  deviceList: () => fetchManagerTenantDeviceList(silent),
  createAudio: createRecordingAudio,
  upload: {
    prepare: file => preparePartUpload(file, silent),
    sendPart: part => sendPart(part, partTries),
    complete: fileId => completePartUpload(fileId, silent),
    // The size of a part travels under the name fileSize; taking partSize out of the rest keeps it
    // from going along twice.
    uploadWhole: ({ partSize, ...file }) =>
      uploadFileInParts({
        ...file,
        ...silent,
        fileSize: partSize,
        isPrivate: true,
        useNativeFileInfo: true,
      }),
  },
  logNote,
  reportError,
}
