import { showToast } from '@/platform/dialogs'
import { uploadPicture } from '@/utils/uploadPicture'
import { isOk } from '../../http/http'
import { updateAvatar } from '../../http/interfaces/saas'
import { uploadFileInParts } from '../../utils/sliceFile'
import type { UserRecord } from '../../utils/store'

const largest = 10 * 1024 * 1024
const crop = { width: 1600, height: 1600, quality: 100 }

/** Lets the user choose a picture and makes it theirs. Returns the new record, or undefined when nothing changed. */
export const chooseAvatar = () =>
  uploadPicture({ crop }, async ({ path, size }): Promise<UserRecord | undefined> => {
    if (size > largest) return void showToast('上传文件大小不能超过10M')
    const { code, data, msg } = await uploadFileInParts({ filePath: path })
    if (!isOk(code) || !data) return void showToast(msg || '上传失败')
    const answer = await updateAvatar({ avatar: data.id })
    return isOk(answer.code) ? answer.data : undefined
  })
